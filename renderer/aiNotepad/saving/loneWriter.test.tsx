// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { setImmediate } from 'node:timers/promises';
import Quill from 'quill/core';
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { randomFrom } from '../../../tenant/testing/randomFrom';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { meetingUpserted } from '../aiNotepadSlice';
import { loadArtifactsAsync, reloadArtifacts } from '../artifacts/loadArtifacts';
import { OutlineContainer } from '../outline/OutlineContainer';
import { flattenOutlineBlocks } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';
import { MemoryNotes } from '../testing/memoryNotes';
import { signInToNotes } from '../testing/signInToNotes';
import { aNote } from '../testRecords';

/**
 * Environment variables for this random test: `SEED=7` runs only the sequence 7, `N=200` runs 200 sequences, and
 * `LINE=bad` uses only the bad connection.
 */
const { SEED, N = '2', LINE } = process.env;
/**
 * SEED=7 gives [7], and N=3 without a seed gives [1, 2, 3]. A given SEED makes N irrelevant.
 */
const seeds = SEED ? [Number(SEED)] : Array.from({ length: Number(N) }, (_, at) => at + 1);

/**
 * The numbers apply to one direction, and a request travels both ways. With lost at 0.1, about 19
 * of 100 exchanges fail (1 - 0.9 × 0.9), and on the slow connection an exchange can take up to
 * about 2.4 seconds.
 */
const lines = [
  { name: 'good', lost: 0, slowestMs: 60 },
  { name: 'slow', lost: 0, slowestMs: 1200 },
  { name: 'bad', lost: 0.1, slowestMs: 300 },
].filter(({ name }) => !LINE || name === LINE);

// The editor calls these functions, which jsdom doesn't have.
Range.prototype.getBoundingClientRect = () => new DOMRect();
Element.prototype.scrollIntoView ??= () => {};

const { dispatch } = store;
/**
 * Shared by all cases in the file and raised before each use, so the first sequence signs in as
 * user 1001.
 */
let people = 1000;

/**
 * The text doubles as the ID, so texts within one outline must be unique. The children key is left
 * out entirely when none are given.
 */
const block = (kind: OutlineBlock['kind'], text: string, children?: OutlineBlock[]): OutlineBlock => ({
  id: text,
  kind,
  text,
  source: 'ai',
  anchors: [],
  ...(children && { children }),
});
/**
 * A function and not a constant, so that each sequence gets new objects and edits on the server
 * don't leak into the next one.
 */
const writtenUp = () => [
  block('summary', 'All in all good'),
  block('heading', 'Plan', [block('bullet', 'buy tents'), block('bullet', 'buy food and water')]),
  block('bullet', 'go on tour', [block('paragraph', 'with all people')]),
  block('paragraph', 'the end of it'),
];

/**
 * Brings the editor's lines and the server's blocks into one comparable form: ["a ", "", "b"]
 * becomes "a | b". Empty lines and spaces at the ends of lines therefore don't count as
 * differences, but the borders between lines do.
 */
const joined = (texts: readonly string[]) =>
  texts
    .map((text) => text.trim())
    .filter(Boolean)
    .join(' | ');

/** Advances the page's clock, and lets the database finish reading and writing. */
const pass = (ms: number) =>
  act(async () => {
    // Goes in small steps, because work that a timer starts may set further timers after reading
    // the database. 250 ms are passed as 100, 100 and 50. With 0 ms the loop still runs once,
    // which gives pending work a chance to finish.
    for (let left = ms; left >= 0; left -= 100) {
      await vi.advanceTimersByTimeAsync(Math.min(100, left));
      // These are real turns of the event loop, since setImmediate is not among the faked
      // functions. Without them, the clock would run on while the database is still waiting.
      for (let turn = 0; turn < 10; turn += 1) await setImmediate();
    }
  });

/**
 * Looked up again at each call, because drawing a new page replaces the editor. The last container
 * is taken in case the document holds several.
 */
const editor = () => Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;

/** Returns functions that simulate what a user does with the keyboard, such as typing or deleting a line. */
function handsOf(random: () => number): Array<() => void> {
  const below = (limit: number) => Math.floor(random() * limit);
  // Picks a random line. The editor's text ends with a line break, which is cut off first so that
  // it doesn't count as another line. For "ab\ncd\n", the second line has start 3 and length 2,
  // and the first has start 0 and length 3, because its length includes the line break after it.
  const aLine = () => {
    const texts = editor().getText().slice(0, -1).split('\n');
    const at = below(texts.length);
    const start = texts.slice(0, at).join('\n').length + (at ? 1 : 0);
    return { start, length: (texts[at] as string).length + (at < texts.length - 1 ? 1 : 0) };
  };
  let clipboard: Record<string, string> = {};
  const ask = (kind: 'cut' | 'paste') => {
    // A plain event with this object attached stands in for a real clipboard event. What the
    // editor stores when cutting is what it gets back when pasting.
    const clipboardData = {
      files: [],
      items: [],
      types: [],
      setData: (type: string, text: string) => void Object.assign(clipboard, { [type]: text }),
      getData: (type: string) => clipboard[type] ?? '',
    };
    editor().root.dispatchEvent(Object.assign(new Event(kind, { bubbles: true, cancelable: true }), { clipboardData }));
  };

  // Numbers the typed words so that each is unique within a sequence. The closing x keeps one from
  // being the beginning of another: "w1x" is not part of "w12x".
  let words = 0;
  function type() {
    const text = editor().getText();
    let at = below(text.length);
    // Moves on towards the end of the word, but stops at each letter with a chance of one in ten,
    // so some words are typed into the middle of others. The text's final line break stops the
    // loop at the latest.
    while (random() < 0.9 && /\w/.test(text[at] ?? '')) at += 1;
    words += 1;
    // Inserts letter by letter, so that " w1x" is four changes, as with a keyboard.
    for (const [place, letter] of [...` w${words}x`].entries()) editor().insertText(at + place, letter, 'user');
  }
  const pressEnter = () => editor().insertText(below(editor().getLength()), '\n', 'user');
  // In longer texts the deletion ends before the final line break: with length 40, it starts at 27
  // at most and removes up to 10 characters. In a text of 13 characters or fewer it starts at 0.
  const deleteSome = () => editor().deleteText(below(Math.max(1, editor().getLength() - 12)), 1 + below(10), 'user');
  function joinLines() {
    const { start } = aLine();
    // Removes the line break before the line. The first line has none.
    if (start > 0) editor().deleteText(start - 1, 1, 'user');
  }
  function deleteLine() {
    const { start, length } = aLine();
    // Keeps short texts from running empty too often, since this action is drawn twice as often as
    // most others.
    if (editor().getLength() > 40) editor().deleteText(start, length, 'user');
  }
  function moveLine() {
    const { start, length } = aLine();
    // An empty line has at most its line break, so there is nothing to cut.
    if (length < 2) return;
    clipboard = {};
    editor().setSelection(start, length, 'silent');
    ask('cut');
    // The target is drawn after the cut, because positions from before it would no longer fit the
    // shorter text.
    editor().setSelection(aLine().start, 0, 'silent');
    ask('paste');
  }
  const deleteAll = () => editor().deleteText(0, editor().getLength(), 'user');
  const undo = () => void editor().history.undo();
  const redo = () => void editor().history.redo();
  // Repetition sets the odds: of 15 entries, four type and three undo.
  return [
    ...[type, type, type, type, pressEnter, deleteSome, joinLines, deleteLine, deleteLine, moveLine, deleteAll],
    ...[undo, undo, undo, redo],
  ];
}

test.each(lines.flatMap((line) => seeds.map((seed) => ({ seed, ...line }))))(
  'an outline that only one user edits stays as typed on a $name connection, with random seed $seed',
  async ({ seed, lost, slowestMs }) => {
    // Leaves setImmediate real, which pass relies on. The fixed start time makes a sequence
    // repeatable.
    vi.useFakeTimers({
      toFake: ['setTimeout', 'clearTimeout', 'setInterval', 'clearInterval', 'Date', 'performance'],
      now: Date.parse('2024-06-01T12:00:00Z'),
    });
    // Delays, losses and the user's actions all draw from this one generator, so a failing seed
    // can be run again by itself.
    const random = randomFrom(seed);
    const below = (limit: number) => Math.floor(random() * limit);
    const pick = <Item,>(items: readonly Item[]): Item => items[below(items.length)] as Item;

    const server = new MemoryNotes();
    const note = server.add(null, 'Tour');
    note.outline = writtenUp();
    const onServer = () => joined(flattenOutlineBlocks(note.outline).map(({ text }) => text));
    // The server notifies everybody who has the note open, including its author. Some notifications are lost.
    server.onChange = (id) => {
      // About three in ten notifications are dropped. The others arrive after 20 to 819 ms,
      // possibly while the user is already typing something newer.
      if (random() < 0.7) setTimeout(() => void dispatch(reloadArtifacts('t', id)), 20 + below(800));
    };
    // Stays false until the first page has loaded, and is reset before the final check, so that
    // the last save can get through.
    let isFailing = false;
    const way = async () => {
      await new Promise((resolve) => setTimeout(resolve, 5 + below(slowestMs)));
      if (isFailing && random() < lost) throw new TypeError('Failed to fetch');
    };
    vi.stubGlobal('fetch', async (address: string, { method = 'GET', body }: RequestInit = {}) => {
      // A loss here means that the server never sees the request. A loss in the second call, after
      // the server has handled it, means that the change is stored although the page sees an
      // error.
      await way();
      const response = server.handle('ann', method, new URL(address).pathname, null, JSON.parse(String(body ?? '{}')));
      // Some servers return null instead of an outline without text.
      const said = (await response.text()).replace('"outline":{"version":1,"blocks":[]}', '"outline":null');
      await way();
      // The body has been read above, so a new response is needed. The old one supplies its status
      // and headers.
      return new Response(said, response);
    });

    // Each random sequence has a new user, so that no data of earlier sequences is left.
    people += 1;
    const draw = pageForTest();
    const start = async () => {
      // Not awaited at once: the faked clock only moves inside pass, so a timer needed for signing
      // in would otherwise never fire.
      const signedIn = signInToNotes(people);
      await pass(500);
      await signedIn;
      dispatch(meetingUpserted(aNote(note.id, { status: 'completed', can_edit: true })));
      await draw(<OutlineContainer meetingId={note.id} />);
      // Asks again every three seconds, because on a bad connection the outline may fail to load
      // after a page change.
      do {
        void dispatch(loadArtifactsAsync('t', note.id));
        await pass(3000);
      } while (!document.querySelector('.ql-container'));
    };
    await start();
    const shown = () => joined(editor().getText().split('\n'));
    const hands = handsOf(random);
    isFailing = true;
    const done: string[] = [];
    for (let step = 0; step < 40; step += 1) {
      const hand = pick(hands);
      await act(async () => hand());
      const typed = shown();
      // Draws a limit first and then a time below it, so short waits are frequent. These let the
      // next action fall into a running save, while waits of up to 12 seconds let it finish.
      const ms = below(pick([50, 900, 1600, 3000, 12_000]));
      done.push(`${hand.name}, then ${ms} ms: ${typed}`);
      await pass(ms);
      // Simulates a push event about a change in another part of the note.
      if (random() < 0.1) void dispatch(reloadArtifacts('t', note.id));
      // Sometimes reloads the page, but not while the outline is empty, because the new page would then show no editor.
      if (random() < 0.1 && shown() && onServer()) {
        done.push('a new page');
        await start();
      }
      // The expected text was read right after the action, so neither saves, notifications,
      // failures nor a new page may change what the user sees. The list of steps is the failure
      // message.
      expect(shown(), done.join('\n')).toBe(typed);
    }
    const typed = shown();
    isFailing = false;
    await pass(60_000);
    // Compares both texts at once, so that a failure shows whether the editor, the server or both
    // differ.
    expect([shown(), onServer()], done.join('\n')).toEqual([typed, typed]);
    vi.useRealTimers();
  },
);
