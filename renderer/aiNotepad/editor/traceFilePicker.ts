/*
 * Follows one opening of a file input and sends each stage through IPC under a common `traceId`.
 * The trace starts with a `requested` message, then listens for the window's blur and the input's
 * `change` and `cancel`, while timers report a lack of progress. A choice, a cancellation, a newer
 * trace for the same input or the longest time ends it.
 */
import { platform } from '../../foundation/platform/platform';

const NO_OUTCOME_MS = 3000;
const STILL_OPEN_MS = 30_000;
const LONGEST_MS = 600_000;

let lastTrace = 0;
const running = new WeakMap<HTMLInputElement, () => void>();

/**
 * Gives `jpg` for `Trip.final.JPG`, and an empty string for a name without a dot, which would
 * otherwise be returned whole.
 */
const shortExtensionOf = (name = '') =>
  name.includes('.')
    ? (name.split('.').at(-1) ?? '')
        .toLowerCase()
        .replace(/[^a-z0-9]/g, '')
        .slice(0, 10)
    : '';

/** Logs what happens when a file picker is opened. On some desktops none appears, for unknown reasons. */
export function traceFilePicker(source: string, input: HTMLInputElement): void {
  // Ends the previous trace of this input, or its listeners would report the next choice a second
  // time.
  running.get(input)?.();
  lastTrace += 1;
  const traceId = lastTrace;
  const startedAt = Date.now();
  let blurred = false;
  const send = (phase: string, fields: object = {}) => {
    try {
      platform.ipc.send('file-picker-trace', { source, phase, traceId, ...fields });
    } catch {
      // An error in this log must not prevent the file picker from opening.
    }
  };
  const afterMs = () => Date.now() - startedAt;
  const face = () => ({ hasFocus: document.hasFocus(), visibility: document.visibilityState });
  send('requested', { ...face(), disabled: input.disabled, accept: input.accept });
  if (input.disabled) return;

  const ending = new AbortController();
  const { signal } = ending;
  const end = () => {
    ending.abort();
    for (const timer of timers) clearTimeout(timer);
    running.delete(input);
  };
  // `blurred` is read when the timer fires. If the window lost focus after one second,
  // `no-outcome` is skipped at 3 seconds and `still-open` follows at 30. Neither ends the trace.
  const tellIf = (wasBlurred: boolean, phase: string) => () => {
    if (blurred === wasBlurred) send(phase, { afterMs: afterMs(), blurred, ...face() });
  };
  const timers = [
    setTimeout(tellIf(false, 'no-outcome'), NO_OUTCOME_MS),
    setTimeout(tellIf(true, 'still-open'), STILL_OPEN_MS),
    setTimeout(end, LONGEST_MS),
  ];
  running.set(input, end);
  const onBlur = () => {
    blurred = true;
    send('window-blurred', { afterMs: afterMs() });
  };
  addEventListener('blur', onBlur, { once: true, signal });
  const onChange = () => {
    const count = input.files?.length ?? 0;
    send('picked', { afterMs: afterMs(), count, extension: shortExtensionOf(input.files?.[0]?.name) });
    end();
  };
  input.addEventListener('change', onChange, { signal });
  const onCancel = () => {
    send('cancelled', { afterMs: afterMs() });
    end();
  };
  input.addEventListener('cancel', onCancel, { signal });
}
