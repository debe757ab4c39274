const asText = (details: unknown) =>
  details instanceof Error ? (details.stack ?? details.message) : JSON.stringify(details);

const write =
  (level: 'info' | 'warn' | 'error') =>
  (tag: string, text: string, ...details: unknown[]): void =>
    console[level]([tag, text, ...details.map(asText)].join(' '));

/**
 * Writes each message as a single text, because the host copies this page's console output to its log, where an object
 * would only appear as "Object".
 */
export const editorLog = { info: write('info'), warn: write('warn'), error: write('error') };
