import { collapseSpaces } from '../../../../common/collapseSpaces';
import type { LibraryLog } from '../libraryLog';

const MOST_CHARACTERS = 400;

/**
 * Returns the terms that the speech program should expect, as one text. Leaves out the first term that would exceed
 * `MOST_CHARACTERS`, and all terms after it.
 */
export function vocabularyPrompt(terms: string | readonly string[], log: LibraryLog = console): string {
  const given = (typeof terms === 'string' ? terms.split(',') : terms).map(collapseSpaces).filter(Boolean);
  const taken = new Map<string, string>();
  let length = 0;
  for (const term of given) {
    if (taken.has(term.toLowerCase())) continue;
    length += term.length + (taken.size > 0 ? 2 : 0);
    if (length > MOST_CHARACTERS) break;
    taken.set(term.toLowerCase(), term);
  }
  if (taken.size < given.length) {
    log.info(`[zozuri] [whisper] vocabulary hint truncated to ${taken.size} of ${given.length} terms`);
  }
  return [...taken.values()].join(', ');
}

const thresholds = [
  {
    setting: 'ZOZURI_NO_SPEECH_THRESHOLD',
    argument: '--no-speech-threshold',
    fits: (value: number) => value >= 0 && value <= 1,
    expected: 'a number in [0, 1]',
  },
  {
    setting: 'ZOZURI_LOGPROB_THRESHOLD',
    argument: '--logprob-threshold',
    fits: (value: number) => value < 0,
    expected: 'a negative number (it is a log probability)',
  },
];

/**
 * Developers can change the speech program's thresholds with environment variables. Returns them as arguments for the
 * program.
 */
export function thresholdArguments(env: NodeJS.ProcessEnv, log: LibraryLog = console): string[] {
  return thresholds.flatMap(({ setting, argument, fits, expected }) => {
    const text = env[setting]?.trim();
    if (!text) return [];
    const value = Number(text);
    if (!Number.isFinite(value) || !fits(value)) {
      log.warn(`[zozuri] [whisper] ignoring ${setting}=${text} — expected ${expected}`);
      return [];
    }
    log.info(`[zozuri] [whisper] ${argument} override: ${value}`);
    return [argument, String(value)];
  });
}
