/*
 * Describes a stored file for clients, with a signed address only once the file is ready.
 */
import type { Company } from '../company/Company';
import type { StoredFile } from '../company/records';
import { signedAddress } from '../files/signedAddress';

export function filePayload(company: Company, file: StoredFile) {
  // Null in any other state, which also leaves the thumbnail and preview empty. Images use this
  // same address for all three.
  const url = file.state === 'ready' ? signedAddress(company, file) : null;
  return {
    id: file.id,
    filename: file.name,
    content_type: file.type,
    byte_size: file.bytes().length,
    media_type: file.kind,
    processing_status: file.state,
    url,
    thumbnail_url: file.kind === 'image' ? url : null,
    preview_url: file.kind === 'image' ? url : null,
    width_px: file.width ?? null,
    height_px: file.height ?? null,
    duration_ms: file.durationMs,
  };
}
