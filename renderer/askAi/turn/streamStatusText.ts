const MOST_CHARS = 180;
const LEADING_MARKS = /^(?:\s|\u2713|\u2714|\u2705|\u26A0|\uFE0F|\u274C)+/u;
const MEANS_NOTHING = /^(?:[\w.-]+|(?:processing|working on) your request\.{0,3})$/i;

/**
 * Returns the status to show while the assistant is working. Technical messages from the server are replaced with a
 * text key.
 */
export function streamStatusText(message: string | undefined, status?: string): string {
  const words = (message ?? '').replace(LEADING_MARKS, '').trim();
  const isReadable = words && words.length <= MOST_CHARS && !MEANS_NOTHING.test(words) && !/[<>{}]/.test(words);
  if (isReadable) return words;
  return status === 'searching' ? 'ask_ai_progress_searching' : 'ask_ai_progress_thinking';
}
