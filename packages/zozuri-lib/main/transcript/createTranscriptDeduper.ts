import type { SoundSource, TranscriptEvent, TranscriptLine } from '../../../../common/zozuri/zozuriRecords';
import { guardedCallback, type LibraryLog } from '../libraryLog';
import { SHORT_LINE_WORDS, stripEcho, tokenize } from './stripEcho';

/**
 * Milliseconds for which a line from the microphone is held back. It could be an echo of another participant, which is
 * recognised only when that participant's own line arrives.
 */
const DEFAULT_HOLD_MS = 1800;
/**
 * For this many milliseconds after another participant has spoken, the same words from the microphone count as an echo.
 */
const DEFAULT_WINDOW_MS = 8000;
const MIN_REMAINDER_WORDS = 3;
const DROP_ECHO_RATIO = 0.5;

interface Options {
  onTranscript: (event: TranscriptEvent) => void;
  log?: LibraryLog;
}

type Judgement = { kind: 'clean' } | { kind: 'echo' } | { kind: 'stripped'; remainder: string; echoWords: number };

interface HeldLine {
  line: TranscriptLine;
  timer: NodeJS.Timeout;
}

/**
 * Removes echoes and repetitions from the transcript. If the microphone picks up the other participants from the
 * loudspeakers, their words appear a second time as the user's.
 */
export function createTranscriptDeduper({ onTranscript, log = console }: Options) {
  const pass = guardedCallback(onTranscript, '[zozuri] onTranscript', log);
  let farLines: { text: string; at: number }[] = [];
  let farPartial = '';
  let held: HeldLine[] = [];
  const lastFinals = new Map<SoundSource, string>();
  let micPartial: TranscriptLine | null = null;
  let shownPartial: string | null = null;
  let hasStopped = false;

  function judge(text: string): Judgement {
    const now = Date.now();
    farLines = farLines.filter(({ at }) => now - at <= DEFAULT_WINDOW_MS);
    const references = [...farLines.map((line) => line.text), farPartial].filter(Boolean);
    const { remainder, echoWords, totalWords, missingWords } = stripEcho(text, references);
    if (echoWords === 0) return { kind: 'clean' };
    if (totalWords <= SHORT_LINE_WORDS) return { kind: missingWords > 0 ? 'clean' : 'echo' };
    const isMostlyOwn = echoWords < totalWords * DROP_ECHO_RATIO && tokenize(remainder).length >= MIN_REMAINDER_WORDS;
    return isMostlyOwn ? { kind: 'stripped', remainder, echoWords } : { kind: 'echo' };
  }

  /**
   * Passes on a line. If it repeats the last line of its source, its text is removed. The line itself is still passed
   * on, so that views learn that it has ended.
   */
  function passOnce(line: TranscriptLine): void {
    const words = tokenize(line.text)
      .map(({ normal }) => normal)
      .join(' ');
    if (words && words === lastFinals.get(line.source)) {
      log.info(`[zozuri][dedup] dropped exact repeat from ${line.source} (${line.text.length} characters)`);
      pass({ ...line, text: '' });
      return;
    }
    lastFinals.set(line.source, words);
    pass(line);
  }

  function release({ line, timer }: HeldLine): void {
    clearTimeout(timer);
    const judgement = judge(line.text);
    if (judgement.kind === 'clean') {
      passOnce(line);
    } else if (judgement.kind === 'stripped') {
      const { remainder, echoWords } = judgement;
      log.info(`[zozuri][dedup] mic segment: ${echoWords} of ${tokenize(line.text).length} words were echo`);
      passOnce({ ...line, text: remainder, echoStripped: true });
    } else {
      log.info(`[zozuri][dedup] dropped mic echo of the far end (${line.text.length} characters)`);
      pass({ ...line, text: '', echoDropped: true });
    }
  }

  function flush(): void {
    const lines = held;
    held = [];
    for (const line of lines) release(line);
  }

  function hold(line: TranscriptLine): void {
    const entry = {
      line,
      timer: setTimeout(() => {
        held = held.filter((each) => each !== entry);
        release(entry);
      }, DEFAULT_HOLD_MS),
    };
    held.push(entry);
  }

  /** Updates the user's unfinished line. Omits words that the microphone has picked up from other participants. */
  function judgePartial(): void {
    if (!micPartial) return;
    const text = micPartial.text.trim();
    const judgement: Judgement = text ? judge(text) : { kind: 'clean' };
    const shown = judgement.kind === 'clean' ? text : judgement.kind === 'stripped' ? judgement.remainder : '';
    if (shown === shownPartial) return;
    shownPartial = shown;
    if (judgement.kind === 'clean') pass(micPartial);
    else pass({ ...micPartial, text: shown, ...(shown ? { echoStripped: true } : { echoSuppressed: true }) });
  }

  function pushFar(line: TranscriptLine): void {
    const text = line.text.trim();
    if (!line.isFinal) {
      farPartial = text;
      pass(line);
    } else {
      farPartial = '';
      if (text) {
        farLines.push({ text, at: Date.now() });
        flush();
        passOnce(line);
      } else {
        pass(line);
      }
    }
    judgePartial();
  }

  function pushMic(line: TranscriptLine): void {
    if (!line.isFinal) {
      micPartial = line;
      judgePartial();
      return;
    }
    micPartial = null;
    shownPartial = null;
    if (line.text.trim()) hold(line);
    else pass(line);
  }

  return {
    push(event: TranscriptEvent): void {
      if (hasStopped || event.gap || event.isError) pass(event);
      else if (event.source === 'system') pushFar(event);
      else pushMic(event);
    },

    /** Passes on all lines that are held back, without waiting longer. */
    flush,

    /** Called when the capture stops. Lines that arrive later are passed on at once and unchanged. */
    stop(): void {
      flush();
      micPartial = null;
      hasStopped = true;
    },
  };
}
