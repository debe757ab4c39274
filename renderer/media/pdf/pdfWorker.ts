// Importing this module starts the PDF library's worker.
import 'pdfjs-dist/build/pdf.worker.mjs';
