// Importing the PDF library's worker starts it.
import 'pdfjs-dist/build/pdf.worker.mjs';
