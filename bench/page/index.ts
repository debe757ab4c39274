import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { type Comparison, compare } from '../compare';
import { adapters } from './adapters';
import { bodies } from './bodies';
import { chatList } from './chatList';
import { events } from './events';
import { requests } from './requests';

const subjects = { requests, adapters, events, bodies, chatList } satisfies Record<string, () => Comparison[]>;
export type Subject = keyof typeof subjects;

declare global {
  /** Called by the benchmark, which runs outside the page. Returns the lines to print. */
  var measure: (subject: Subject, rounds: number) => Promise<string[]>;
}

logFile?.init();
// Only errors are printed, because the browser driver reads every line of the console, which would take longer than the
// measured work.
fileLogger.transports.console.level = 'error';
globalThis.measure = (subject, rounds) => compare(subjects[subject](), rounds);
