import { recordConsoleError } from '../errorCapture';
import { isDesktopBuild } from '../identity/buildKind';
import { KV } from '../KV';
import { addLogsWebChat } from './addLogsWebChat';
import { obsfusJson } from './obsfusJson';

type Level = 'error' | 'warn' | 'info' | 'debug';

const stackOrText = (error: Error) => error.stack || String(error);

/**
 * Converts errors to text, because they would lose their stack on the way to the host. The text includes the error's
 * `cause`.
 */
function printable(value: unknown): unknown {
  if (!(value instanceof Error)) return value;
  const cause = value.cause instanceof Error ? `\ncaused by: ${stackOrText(value.cause)}` : '';
  return stackOrText(value) + cause;
}

function write(level: Level, values: readonly unknown[]): void {
  try {
    const parts = values.map(printable);
    if (isDesktopBuild) {
      (KV.logger[level] ?? console[level])(...parts);
    } else {
      console[level](...parts);
      addLogsWebChat([`${level.toUpperCase()}    : `, ...parts, '\n'].map(String).join(','));
    }
  } catch (failure) {
    console.error(`[utils log${level}] ${(failure as Error)?.message}`);
  }
  if (level === 'error') recordConsoleError(values);
}

/**
 * Logs `data`, and masks longer texts in its members `ms_response` and `message`. If `data` is a list, for example of
 * messages, masks all longer texts. If `isText` is true, `data` is markup, and the content of its element
 * `hiddenElement` is masked.
 */
function logData(label: string, data: unknown, isText = false, hiddenElement?: string, highlight = false): void {
  try {
    const shown = Array.isArray(data) ? obsfusJson({ ...data }) : data;
    const copy: Record<string, unknown> = isText || typeof shown !== 'object' ? { string: shown } : { ...shown };
    for (const member of ['ms_response', 'message']) {
      if (copy[member]) copy[member] = obsfusJson({ [member]: copy[member] })[member];
    }
    if (isText && hiddenElement) {
      const contents = new RegExp(`<${hiddenElement}(?:\\s[^>]*)?>.*</${hiddenElement}>`, 'g');
      copy.string =
        typeof copy.string === 'string'
          ? copy.string.replace(contents, `<${hiddenElement}>******</${hiddenElement}>`)
          : '';
    }
    const text = JSON.stringify(copy);
    const print = (isDesktopBuild && KV.logger.info) || console.log;
    print(`%c[DATA] ${label}`, `color: cyan; ${highlight ? 'background: black' : ''}`);
    print(`%c${text}`, 'color: #0000ff;');
    if (!isDesktopBuild) addLogsWebChat(`DATA    : ${label} ${text} \n`);
  } catch (failure) {
    console.error(`[utils logData] ${(failure as Error)?.message}`);
  }
}

const levels = {
  error: (...values: unknown[]) => write('error', values),
  warn: (...values: unknown[]) => write('warn', values),
  info: (...values: unknown[]) => write('info', values),
  debug: (...values: unknown[]) => write('debug', values),
};

export const log = { ...levels, logData };

/** Makes the logger available as `log` in the developer console. */
Object.assign(globalThis, { log: levels });
