/*
 * Checks the helpers that turn raw speech events into a readable transcript, from limiting the
 * audio and removing fillers and echoes to writing the final text. The audio guard and the deduper
 * depend on time, so the tests run on a fake clock and advance it themselves. The deduper tests
 * share `listen`, which turns each event into a short line of text that is easy to compare.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import type { TranscriptEvent } from '../../../../common/zozuri/zozuriRecords';
import { createRealtimeGuard } from './createRealtimeGuard';
import { createTranscriptDeduper } from './createTranscriptDeduper';
import { createVocabularyCanonicalizer } from './createVocabularyCanonicalizer';
import { formatTranscriptTurns } from './formatTranscriptTurns';
import { escapeHtml, sanitizeCssColor } from './markupSanitizers';
import { stripFillerWords } from './stripFillerWords';

beforeEach(() => void vi.useFakeTimers());
afterEach(() => void vi.useRealTimers());

const silentLog = { info: vi.fn(), warn: vi.fn(), error: vi.fn() };

// In the first row, removing the fillers leaves ", so, , we ship Friday."; the space before the
// second comma goes, then one of the doubled commas, and last the comma at the start. The German
// row keeps "um", which is a real word there. The last row has no letter or digit, so nothing is
// left.
test.each([
  ['Um, so, uh, we ship Friday.', 'en', 'so, we ship Friday.'],
  ['We ship Friday, uh.', 'en', 'We ship Friday.'],
  ['Uh.', 'en', ''],
  ['Er kommt um acht.', 'de', 'Er kommt um acht.'],
  ['我们星期五发布。', 'zh', '我们星期五发布。'],
  [' … ', 'ru', ''],
])('removes filler words: "%s" (%s) becomes "%s"', (heard, language, left) => {
  expect(stripFillerWords(heard, language)).toBe(left);
});

test("changes terms in the transcript to the company's own spelling", () => {
  // 7 is skipped because it isn't a string, and "R&D" because it has two letters where four are
  // needed. "C++ (new)" has exactly four. The text "metadata gridlock" contains "data grid", but
  // letters directly before and after it prevent a match.
  const spell = createVocabularyCanonicalizer(['DataGrid', 'Data Grid Pro', 'R&D', 7, 'C++ (new)']);
  expect(spell('the data grid, the Data-Grid pro and a metadata gridlock')).toBe(
    'the DataGrid, the Data Grid Pro and a metadata gridlock',
  );
  expect(spell('r d')).toBe('r d');
});

test('when audio arrives too fast, drops only whole samples', () => {
  const guard = createRealtimeGuard(silentLog);
  expect(guard.admit('mic', new Uint8Array(320_000))).toHaveLength(320_000);
  expect(guard.admit('mic', new Uint8Array(3200))).toBeNull();
  vi.advanceTimersByTime(1000);
  // 64,001 − 47,999 = 16,002 bytes are dropped. The number is even although the chunk's length is
  // odd, so no sample of two bytes is cut in half.
  expect(guard.admit('mic', new Uint8Array(64_001))).toHaveLength(47_999);
  expect(guard.admit('system', new Uint8Array(3200))).toHaveLength(3200);
  // The microphone has 367,999 admitted and 19,202 dropped bytes, at about 32,000 bytes per
  // second. The chunk from "system" isn't counted here, and it got through because each source has
  // its own limit.
  expect(guard.stats().mic).toEqual({ admittedSec: 11.5, droppedSec: 0.6 });
});

/** Collects the transcript lines as text, for example "mic: hello …" for an unfinished line of the user. */
function listen() {
  const lines: string[] = [];
  const onTranscript = (event: TranscriptEvent) => {
    if (event.gap) return;
    // `filter(Boolean)` below also removes an empty text, so a dropped echo reads "mic: (echo)"
    // and an event with neither text nor marks reads "mic:".
    const marks = [!event.isFinal && '…', event.echoStripped && '(stripped)', event.echoDropped && '(echo)'];
    lines.push([`${event.source}:`, event.text, ...marks].filter(Boolean).join(' '));
  };
  const deduper = createTranscriptDeduper({ onTranscript, log: silentLog });
  const say = (source: 'mic' | 'system', text: string, isFinal = true) => deduper.push({ source, text, isFinal });
  // Empties the list, so that each check sees just the lines since the last call.
  const heard = () => lines.splice(0);
  return { deduper, say, heard };
}

test('removes the words of other participants that the microphone has picked up', () => {
  const { say, heard } = listen();
  say('mic', 'the budget for the office is too small');
  // The finished microphone line is held back until it can be compared with what the others say.
  expect(heard()).toEqual([]);
  say('system', 'I think the budget for the office is too small');
  expect(heard()).toEqual(['mic: (echo)', 'system: I think the budget for the office is too small']);
});

test("removes echoes of other participants from the user's lines, and drops repeated lines", () => {
  const { deduper, say, heard } = listen();
  say('system', 'please send the new figures today');
  heard();
  // Counted as in `stripEcho`, a line of two words needs both in the same order, so "figures new"
  // and "new ideas" stay. "send the new" is a run of three and is cut from a longer line. The last
  // line repeats the one before it, apart from the apostrophe, the capital and the "!", so its
  // text is emptied.
  const lines = [
    ['new figures', 'mic: (echo)'],
    ['figures new', 'mic: figures new'],
    ['new ideas', 'mic: new ideas'],
    ['send the new plans to all my colleagues in Paris', 'mic: plans to all my colleagues in Paris (stripped)'],
    ['please send the new figures and then go', 'mic: (echo)'],
    ['I will do that', 'mic: I will do that'],
    ['I’ll do that', 'mic: I’ll do that'],
    ["i'll do that!", 'mic:'],
  ] as const;
  for (const [said, shown] of lines) {
    say('mic', said);
    vi.advanceTimersByTime(500);
    deduper.flush();
    expect(heard()).toEqual([shown]);
  }
  // By now the line from "system" is too old to count as the source of an echo. The same words
  // that were dropped at first are held for a while and then passed on by the timer, without
  // `flush`.
  vi.advanceTimersByTime(9000);
  say('mic', 'new figures');
  expect(heard()).toEqual([]);
  vi.advanceTimersByTime(1800);
  expect(heard()).toEqual(['mic: new figures']);
});

test('removes an echo even from an unfinished line, and passes on every line once the capture has stopped', () => {
  const { deduper, say, heard } = listen();
  say('mic', 'shall we begin with', false);
  say('system', 'shall we begin with the budget', false);
  // Unfinished lines are passed on at once, so the echo is already out when the other line
  // arrives. A second event with an empty text takes it back.
  expect(heard()).toEqual(['mic: shall we begin with …', 'system: shall we begin with the budget …', 'mic: …']);
  say('mic', 'wait');
  deduper.stop();
  say('mic', 'wait');
  expect(heard()).toEqual(['mic: wait', 'mic: wait']);
});

test('the transcript as text shows who has spoken and where a part is missing', () => {
  // Gaps of 5 and 7 seconds in a row become one of 12 with the first reason, and 0.2 rounds to 0
  // and is left out. "<b>" doesn't have the form of a speaker label, so the line gets plain
  // "Them".
  const lines = formatTranscriptTurns([
    { source: 'mic', text: ' Hello. ' },
    { source: 'mic', text: 'Can you hear me?' },
    { source: 'system', text: 'Yes.', speaker: 'A' },
    { gap: true, seconds: 5, reason: 'connection' },
    { gap: true, seconds: 7, reason: 'engine' },
    { gap: true, seconds: 0.2 },
    { source: 'system', text: 'So.', speaker: '<b>' },
  ]);
  expect(lines).toBe('Me: Hello. Can you hear me?\nThem A: Yes.\n[transcript gap: 12s, connection]\nThem: So.');
});

test('escapes texts and rejects unsafe colours on the page of the toast', () => {
  expect(escapeHtml(`<a href="x">Tom & Jerry's</a>`)).toBe(
    '&lt;a href=&quot;x&quot;&gt;Tom &amp; Jerry&#39;s&lt;/a&gt;',
  );
  expect(escapeHtml(7)).toBe('');
  const safe = ['#FFC5', 'rebeccapurple', 'rgba(1, 2, 3, .5)', 'var(--accent, #fff)'];
  // "#12345" fails because a hex colour has 3, 4, 6 or 8 digits, and "calc(1px)" because it is
  // none of the accepted functions.
  const unsafe = ['red; } body { display: none', 'url(http://x.example)', '#12345', 'rgb(1;2)', 'calc(1px)', null];
  expect(safe.map((color) => sanitizeCssColor(` ${color} `, 'x'))).toEqual(safe);
  expect(unsafe.map((color) => sanitizeCssColor(color, 'x'))).toEqual(unsafe.map(() => 'x'));
});
