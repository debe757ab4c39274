const ENGLISH_FILLERS = /\b(?:u[hm]+|eh+|ah+m?|er+m?|m+h+m+|h+m+|huh)\b/gi;

/** A line without sounds such as "um"; empty when nothing was said. Other languages have words that are written like them. */
export function stripFillerWords(text: string, language: string): string {
  const spoken = language === 'en' ? withoutFillers(text) : text.trim();
  return /[\p{L}\p{N}]/u.test(spoken) ? spoken : '';
}

const withoutFillers = (text: string) =>
  text
    .replace(ENGLISH_FILLERS, '')
    .replace(/\s+(?=[,.;:!?])/g, '')
    // Of the marks around a word that has gone, the stronger stays.
    .replace(/[,;:]+(?=[,.;:!?])/g, '')
    .replace(/([.!?])\1+/g, '$1')
    .replace(/\s{2,}/g, ' ')
    .replace(/^[\s,.;:!?]+/, '')
    .trim();
