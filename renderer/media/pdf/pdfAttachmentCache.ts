import { iDBConnection } from '../../foundation/database/iDBConnection';
import type { CachedFile } from '../../foundation/database/messengerDb';
import { log } from '../../foundation/log/log';

const STORE = 'imageCacheStore';
/** Prefix of the keys of PDFs, because images are in the same store. */
const PREFIX = 'pdf_attachment:';
const MOST_KEPT = 30;

type Id = string | number;

const lastUse = ({ updated_at }: CachedFile) => Date.parse(updated_at ?? '') || 0;

const loadCachedPdfs = async () =>
  (await (await iDBConnection()).getAll(STORE)).filter(({ id }) => id.startsWith(PREFIX));

/** Returns a cached document and marks it as recently used. Null when it is not cached. */
export async function getCachedPdf(attachmentId: Id): Promise<Blob | null> {
  if (attachmentId === '') return null;
  const db = await iDBConnection();
  const entry = await db.get(STORE, `${PREFIX}${attachmentId}`);
  if (!entry?.blob) return null;
  // Stores when the document was last used. The caller doesn't wait for this, and an error doesn't matter.
  db.put(STORE, { ...entry, updated_at: new Date().toISOString() }).catch(() => {});
  return entry.blob;
}

/**
 * Caches a whole document. When too many documents are cached, deletes those that were not used for the longest time.
 */
export async function putCachedPdf(attachmentId: Id, blob: Blob | null, sourceUrl = ''): Promise<boolean> {
  if (attachmentId === '' || !blob) return false;
  try {
    const db = await iDBConnection();
    await db.put(STORE, {
      id: `${PREFIX}${attachmentId}`,
      attachment_id: String(attachmentId),
      blob,
      source_url: sourceUrl,
      size: blob.size,
      mime_type: blob.type || 'application/pdf',
      updated_at: new Date().toISOString(),
    });
    const oldestFirst = (await loadCachedPdfs()).sort((a, b) => lastUse(a) - lastUse(b));
    for (const { id } of oldestFirst.slice(0, -MOST_KEPT)) await db.delete(STORE, id);
    return true;
  } catch (failure) {
    log.warn('[PdfViewer/cache]', failure);
    return false;
  }
}

export async function clearPdfCache(): Promise<boolean> {
  const db = await iDBConnection();
  for (const { id } of await loadCachedPdfs()) await db.delete(STORE, id);
  return true;
}
