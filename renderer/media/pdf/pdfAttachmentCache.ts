import { iDBConnection } from '../../foundation/database/iDBConnection';
import type { CachedFile } from '../../foundation/database/messengerDb';
import { log } from '../../foundation/log/log';

const STORE = 'imageCacheStore';
/** The store also holds pictures, under other names. */
const PREFIX = 'pdf_attachment:';
const MOST_KEPT = 30;

type Id = string | number;

const lastUse = ({ updated_at }: CachedFile) => Date.parse(updated_at ?? '') || 0;

const keptPdfs = async () => (await (await iDBConnection()).getAll(STORE)).filter(({ id }) => id.startsWith(PREFIX));

/** The document as it was read before, which counts as a use of it. */
export async function getCachedPdf(attachmentId: Id): Promise<Blob | null> {
  if (attachmentId === '') return null;
  const db = await iDBConnection();
  const entry = await db.get(STORE, `${PREFIX}${attachmentId}`);
  if (!entry?.blob) return null;
  // Noting that the document was used is no reason to wait, nor to fail.
  db.put(STORE, { ...entry, updated_at: new Date().toISOString() }).catch(() => {});
  return entry.blob;
}

/** Keeps a whole document on the device, in place of the one that was unused for longest. */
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
    const oldestFirst = (await keptPdfs()).sort((a, b) => lastUse(a) - lastUse(b));
    for (const { id } of oldestFirst.slice(0, -MOST_KEPT)) await db.delete(STORE, id);
    return true;
  } catch (failure) {
    log.warn('[PdfViewer/cache]', failure);
    return false;
  }
}

export async function clearPdfCache(): Promise<boolean> {
  const db = await iDBConnection();
  for (const { id } of await keptPdfs()) await db.delete(STORE, id);
  return true;
}
