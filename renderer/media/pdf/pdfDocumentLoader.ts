import type { PDFDocumentProxy } from 'pdfjs-dist';
import { log } from '../../foundation/log/log';
import { documentRequestHeaders, isTenantApiUrl } from '../tenantApiUrl';
import { isPresignedUrlFresh } from './isPresignedUrlFresh';
import { openPdfSource, type PdfSource } from './openPdfSource';
import { getCachedPdf, putCachedPdf } from './pdfAttachmentCache';

type PdfFault = 'damaged' | 'missing' | 'unknown';

export type PdfLoaderState =
  | { status: 'idle' }
  | { status: 'loading'; progress: number | null }
  | { status: 'password'; retry: boolean }
  | { status: 'ready'; doc: PDFDocumentProxy }
  | { status: 'error'; fault: PdfFault };

export interface PdfRequest {
  url: string;
  fallbackUrl: string;
  /** Key of the document in the cache. Empty disables caching. */
  fileId: string | number;
  /** A function, because the token may be renewed while the document is loading. */
  sessionId: () => string | null;
  isStillSignedIn: () => boolean;
  /** Requests new addresses after all known addresses have failed. */
  renew?: () => Promise<readonly string[]>;
}

const FRESH_FOR_MS = 900_000;

/**
 * Returns the addresses in the order to try them. File storage is faster than the company's server, so it comes first,
 * but only if its address doesn't expire soon.
 */
export function pdfAddresses({ url, fallbackUrl }: Pick<PdfRequest, 'url' | 'fallbackUrl'>, now: number): string[] {
  const storageFirst = fallbackUrl && isTenantApiUrl(url) && isPresignedUrlFresh(fallbackUrl, now, FRESH_FOR_MS);
  return [...new Set(storageFirst ? [fallbackUrl, url] : [url, fallbackUrl])].filter(Boolean);
}

function faultOf(failure: unknown): PdfFault {
  const { name, status } = (failure ?? {}) as { name?: string; status?: number };
  if (name === 'InvalidPDFException') return 'damaged';
  return status && [403, 404, 410].includes(status) ? 'missing' : 'unknown';
}

/** Loads a PDF from the cache, or else from the first address that works. Calls `show` whenever the state changes. */
export function loadPdf(request: PdfRequest, show: (state: PdfLoaderState) => void) {
  const { fileId } = request;
  let isCancelled = false;
  let answerPassword: ((password: string) => void) | null = null;
  let endSource: (() => Promise<void>) | null = null;
  const tell = (state: PdfLoaderState) => !isCancelled && show(state);

  async function open(source: PdfSource): Promise<PDFDocumentProxy> {
    if (isCancelled) throw new Error('The viewer was closed.');
    // A PDF opens before it has loaded completely. Later progress reports must not bring back the loading view.
    let isOpening = true;
    const { opened, end } = openPdfSource(source, {
      onPassword(answer, retry) {
        answerPassword = answer;
        tell({ status: 'password', retry });
      },
      onProgress: (progress) => isOpening && !answerPassword && tell({ status: 'loading', progress }),
    });
    endSource = end;
    try {
      return await opened;
    } catch (failure) {
      await end();
      throw failure;
    } finally {
      isOpening = false;
    }
  }

  async function openKept(): Promise<PDFDocumentProxy | null> {
    const startedAt = performance.now();
    try {
      const kept = await getCachedPdf(fileId);
      if (!kept || isCancelled) return null;
      const doc = await open({ data: new Uint8Array(await kept.arrayBuffer()) });
      const openedMs = Math.round(performance.now() - startedAt);
      log.info('[PdfViewer/load]', { source: 'cache', openedMs, bytes: kept.size, pages: doc.numPages });
      return doc;
    } catch (failure) {
      if (!isCancelled) log.warn('[PdfViewer/cache]', failure);
      return null;
    }
  }

  /** Caches the document once it has loaded completely, so that it opens without a network next time. */
  async function keepWhole(doc: PDFDocumentProxy, address: string, source: string, startedAt: number): Promise<void> {
    const data = await doc.getData();
    const wholeFileMs = Math.round(performance.now() - startedAt);
    const kbPerSecond = Math.round(data.length / 1024 / Math.max(wholeFileMs / 1000, 0.001));
    if (!isCancelled) log.info('[PdfViewer/load] whole file', { source, wholeFileMs, bytes: data.length, kbPerSecond });
    if (!request.isStillSignedIn()) return;
    await putCachedPdf(fileId, new Blob([data as BlobPart], { type: 'application/pdf' }), address);
  }

  async function openAddress(url: string): Promise<PDFDocumentProxy> {
    const startedAt = performance.now();
    const isDoor = isTenantApiUrl(url);
    const token = request.sessionId();
    try {
      const doc = await open({ url, ...(isDoor && token ? { httpHeaders: documentRequestHeaders(token) } : {}) });
      const source = isDoor ? 'door' : 'presigned';
      const openedMs = Math.round(performance.now() - startedAt);
      log.info('[PdfViewer/load]', { source, openedMs, pages: doc.numPages });
      keepWhole(doc, url, source, startedAt).catch(() => {});
      return doc;
    } catch (error) {
      if (!isCancelled) log.warn('[PdfViewer/load]', { door: isDoor, error: (error as Error)?.message });
      throw error;
    }
  }

  async function run(): Promise<void> {
    let doc = await openKept();
    let failure: unknown = new Error('No link to read');
    const openOneOf = async (addresses: readonly string[]) => {
      for (const address of addresses) {
        if (doc || isCancelled) return;
        try {
          doc = await openAddress(address);
        } catch (error) {
          failure = error;
        }
      }
    };
    await openOneOf(pdfAddresses(request, Date.now()));
    if (!doc && !isCancelled && faultOf(failure) !== 'damaged') await openOneOf((await request.renew?.()) ?? []);
    if (isCancelled) return;
    answerPassword = null;
    tell(doc ? { status: 'ready', doc } : { status: 'error', fault: faultOf(failure) });
  }

  tell({ status: 'loading', progress: null });
  void run();
  return {
    submitPassword(password: string) {
      const answer = answerPassword;
      if (!answer) return;
      answerPassword = null;
      tell({ status: 'loading', progress: null });
      answer(password);
    },
    cancel() {
      isCancelled = true;
      answerPassword = null;
      void endSource?.();
    },
  };
}
