// The renderer's own worker, which starts by being loaded.
import 'pdfjs-dist/build/pdf.worker.mjs';
