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
  /** Called from outside the page: gives the lines to print. */
  var measure: (subject: Subject, rounds: number) => Promise<string[]>;
}

logFile?.init();
// The tool that drives this page reads every line of its console, which costs more than what is measured.
fileLogger.transports.console.level = 'error';
globalThis.measure = (subject, rounds) => compare(subjects[subject](), rounds);
