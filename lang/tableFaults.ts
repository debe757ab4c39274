import type { TextTable } from '../common/Translator';

const PLACEHOLDER = /\{\{\s*\w+\s*\}\}|\{\w+\}|%s|\$[a-z][A-Za-z]*/g;
const placeholders = (text: string) => (text.match(PLACEHOLDER) ?? []).sort().join(' ');
const lineBreaks = (text: string) => text.split('\n').length;

function faultOf(english: string | undefined, text: string | undefined): string | null {
  if (english === undefined) return 'English has no such text';
  if (!text?.trim()) return 'is missing';
  if (placeholders(english) !== placeholders(text)) return `needs ${placeholders(english) || 'no placeholder'}`;
  return lineBreaks(english) === lineBreaks(text) ? null : 'has other line breaks';
}

/** Returns the errors of a translation, for example missing texts or placeholders. */
export function tableFaults(english: TextTable, table: TextTable): string[] {
  return [...new Set([...Object.keys(english), ...Object.keys(table)])].flatMap((key) => {
    const fault = faultOf(english[key], table[key]);
    return fault ? [`${key} ${fault}`] : [];
  });
}
