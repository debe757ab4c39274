const ENGLISH_FILLERS = /\b(?:u[hm]+|eh+|ah+m?|er+m?|m+h+m+|h+m+|huh)\b/gi;

/**
 * Removes sounds such as "um", but only in English, because other languages have real words with the same spelling.
 * Empty when nothing else was said.
 */
export function stripFillerWords(text: string, language: string): string {
  const spoken = language === 'en' ? withoutFillers(text) : text.trim();
  return /[\p{L}\p{N}]/u.test(spoken) ? spoken : '';
}

const withoutFillers = (text: string) =>
  text
    .replace(ENGLISH_FILLERS, '')
    .replace(/\s+(?=[,.;:!?])/g, '')
    // Without "um", the text "Friday, um." would end with ",.", so the comma is removed too.
    .replace(/[,;:]+(?=[,.;:!?])/g, '')
    .replace(/([.!?])\1+/g, '$1')
    .replace(/\s{2,}/g, ' ')
    .replace(/^[\s,.;:!?]+/, '')
    .trim();
