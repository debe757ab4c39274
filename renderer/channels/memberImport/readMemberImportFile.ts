import { translator } from '../../foundation/text/translator';
import { MAX_MEMBER_IMPORT_FILE_BYTES } from '../../server/chatAdapters/memberImport';

const SPREADSHEET = /\.(xlsx|xlsm|xls|ods|numbers)$/i;
const DOCUMENT = /\.(docx?|pdf|pages|odt|rtf)$/i;

/** The `accept` attribute of the file input. */
export const MEMBER_IMPORT_FILES = '.csv,.tsv,.txt,.json,.vcf,.md,.html,.htm,.eml,.xml,.ldif,text/*,application/json';

type ReadFile = { text: string; error?: undefined } | { text?: undefined; error: string };

const refuse = (key: string): ReadFile => ({ error: translator.__(key) });

/**
 * Some spreadsheet programs export lists as UTF-16 or Windows-1252 instead of UTF-8. UTF-16 is recognised by its byte
 * order mark.
 */
function decodeText(bytes: ArrayBuffer): string {
  try {
    return new TextDecoder('utf-8', { fatal: true }).decode(bytes);
  } catch {
    const [first, second] = new Uint8Array(bytes);
    const isWide = (first === 0xff && second === 0xfe) || (first === 0xfe && second === 0xff);
    return new TextDecoder(isWide ? (first === 0xff ? 'utf-16le' : 'utf-16be') : 'windows-1252').decode(bytes);
  }
}

/** Returns the text of a file, or the reason why it can't be read. */
export async function readMemberImportFile(file: File): Promise<ReadFile> {
  if (SPREADSHEET.test(file.name)) return refuse('chat_import_file_spreadsheet');
  if (DOCUMENT.test(file.name)) return refuse('chat_import_file_document');
  if (file.size > MAX_MEMBER_IMPORT_FILE_BYTES) return refuse('chat_import_file_too_large');
  try {
    return { text: decodeText(await file.arrayBuffer()) };
  } catch {
    return refuse('chat_import_file_unreadable');
  }
}
