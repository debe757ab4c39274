import { getDocument, PasswordResponses, type PDFDocumentProxy, PDFWorker } from 'pdfjs-dist';

export type PdfSource = { data: Uint8Array } | { url: string; httpHeaders?: Record<string, string> };

interface PdfSourceEvents {
  /** Called when the document needs a password, and again after a wrong password. */
  onPassword: (answer: (password: string) => void, wasWrong: boolean) => void;
  /** The loaded share of the document, from 0 to 1. */
  onProgress: (share: number) => void;
}

/**
 * Returns the address of a folder with files for the PDF library, for example fonts. The build copies this folder next
 * to the HTML page.
 */
const beside = (folder: string) => new URL(`pdf/${folder}/`, document.baseURI).href;

/** Opens a PDF in its own worker. A remote file is loaded in parts, starting with the visible pages. */
export function openPdfSource(source: PdfSource, { onPassword, onProgress }: PdfSourceEvents) {
  const port = new Worker(new URL('./pdfWorker.ts', import.meta.url), { type: 'module', name: 'pdf' });
  const worker = PDFWorker.create({ port });
  const task = getDocument({
    ...source,
    worker,
    withCredentials: false,
    isEvalSupported: false,
    cMapUrl: beside('cmaps'),
    standardFontDataUrl: beside('standard_fonts'),
    wasmUrl: beside('wasm'),
  });
  task.onPassword = (answer: (password: string) => void, reason: number) =>
    onPassword(answer, reason === PasswordResponses.INCORRECT_PASSWORD);
  task.onProgress = ({ loaded, total }: { loaded: number; total: number }) => {
    if (total > 0) onProgress(Math.min(loaded / total, 1));
  };
  const end = async () => {
    await task.destroy().catch(() => {});
    worker.destroy();
    port.terminate();
  };
  // If the worker can't start, the PDF library would wait forever, so this promise reports the error.
  const failed = new Promise<never>((_resolve, reject) => {
    port.onerror = (event) => reject(new Error(event.message || 'The PDF worker failed.'));
  });
  const opened: Promise<PDFDocumentProxy> = Promise.race([task.promise, failed]);
  return { opened, end };
}
