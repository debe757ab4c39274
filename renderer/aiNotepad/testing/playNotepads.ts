/*
 * Runs several copies of the notepad in one process against a `MemoryNotes` server, and checks
 * that typed text survives. The async context in `pages` tells the replaced globals which window
 * is running, so storage, timers, locks and requests belong to that window or its computer.
 * `playNotepads` makes random moves and records in `typed`, `deleted` and `deletedLines` what the
 * people did. After a quiet phase and a last round of sign-ins, it compares these records with the
 * server. Simulated time passes only through `pass`, so work that waits for a timer needs such a
 * call.
 */
import { AsyncLocalStorage, AsyncResource } from 'node:async_hooks';
import 'fake-indexeddb/auto';
import { IDBFactory } from 'fake-indexeddb';
import { vi } from 'vitest';
import { randomFrom } from '../../../tenant/testing/randomFrom';
import { newLineId } from '../outline/outlineLines';
import { blocksById } from '../outline/outlineTools';
import type { OutlineBlock } from '../records/artifactRecords';
import { MemoryNotes, machines } from './memoryNotes';

type Notepad = typeof import('./testNotepad')['notepad'];

/** A simulated computer. Its windows share their storage. */
interface Device {
  name: string;
  localStorage: Storage;
  indexedDB: IDBFactory;
  isOnline: boolean;
}

/** A simulated window. After it has closed, none of its code runs. */
interface Page {
  notepad: Notepad;
  device: Device;
  who: string;
  isAlive: boolean;
  /** Set when the window shows only a single note. */
  noteId?: number;
}

/**
 * The window whose code is running. The context follows promises by itself; messages and push
 * events have to enter it with `pages.run`.
 */
const pages = new AsyncLocalStorage<Page>();

function memoryStorage(): Storage {
  const items = new Map<string, string>();
  return {
    get length() {
      return items.size;
    },
    key: (index) => [...items.keys()][index] ?? null,
    getItem: (key) => items.get(key) ?? null,
    setItem: (key, value) => void items.set(key, String(value)),
    removeItem: (key) => void items.delete(key),
    clear: () => items.clear(),
  };
}

const newDevice = (name: string): Device => ({
  name,
  localStorage: memoryStorage(),
  indexedDB: new IDBFactory(),
  isOnline: true,
});
/**
 * Storage for code that runs outside a window or in a closed one, so that late writes do not reach
 * a simulated computer.
 */
const outside = newDevice('none');

/** Gives each window its own timers, and the storage of its computer. */
function separateWindows(): void {
  // The getter looks up the window at each access, so the same module code sees different storage
  // depending on who runs it. The property is configurable because each run defines it again.
  for (const name of ['localStorage', 'indexedDB'] as const) {
    Object.defineProperty(globalThis, name, {
      configurable: true,
      get() {
        const page = pages.getStore();
        return (page?.isAlive ? page.device : outside)[name];
      },
    });
  }
  for (const name of ['setTimeout', 'setInterval'] as const) {
    // Wraps the function that is installed at this moment. The fake timers must therefore already
    // be in place, or they would replace the wrapper.
    const start = globalThis[name] as (run: () => void, delay?: number) => unknown;
    const ofPage = (run: () => void, delay?: number) => {
      const page = pages.getStore();
      return start(
        AsyncResource.bind(() => (page?.isAlive === false ? undefined : run())),
        delay,
      );
    };
    Object.assign(globalThis, { [name]: ofPage });
  }
}

/** Simulates the browser's locks and messages. Both work only between windows on the same computer. */
function shareLocks(): void {
  // One table of locks for each computer, from the lock's name to the window that holds it.
  const heldOn = new Map<Device | undefined, Map<string, Page>>();
  const heldHere = () => {
    const { device } = pages.getStore() ?? {};
    const held = heldOn.get(device) ?? new Map<string, Page>();
    heldOn.set(device, held);
    return held;
  };
  const waiting: Array<() => void> = [];
  vi.stubGlobal('navigator', {
    onLine: true,
    userAgent: 'test',
    language: 'en',
    locks: {
      async request(name: string, run: () => Promise<unknown>) {
        const page = pages.getStore();
        const held = heldHere();
        // A lock whose holder was killed counts as free, as in a browser, where closing a window
        // releases its locks.
        const isFree = () => !held.get(name)?.isAlive;
        // Several waiters can wake together. The check and `held.set` run without an await in
        // between when the lock is free, so only the first one gets it and the others wait again.
        while (!isFree()) await new Promise<void>((resolve) => waiting.push(resolve));
        // A window that closed while it waited gets a promise that never settles, so the code
        // after its request does not run.
        if (!page?.isAlive) return new Promise(() => {});
        held.set(name, page);
        // Releases the lock only if this window still holds it, because another window may have
        // taken it over in the meantime.
        return run().finally(() => held.get(name) === page && held.delete(name));
      },
      query: async () => {
        // Waiters are woken here, on a query, and not when a lock is released. Each then checks
        // its own lock again.
        for (const wake of waiting.splice(0)) wake();
        return { held: [...heldHere()].flatMap(([name, page]) => (page.isAlive ? { name } : [])) };
      },
    },
  });
  const channels = new Set<Channel>();
  class Channel {
    /**
     * Remembers the window that opened the channel, because the sender's context is active when a
     * message arrives.
     */
    readonly page = pages.getStore();
    onmessage?: (event: { data: unknown }) => void;
    constructor(readonly name: string) {
      channels.add(this);
    }
    postMessage(data: unknown) {
      for (const each of channels) {
        const isReached = each !== this && each.name === this.name && each.page?.device === this.page?.device;
        // The handler runs in the receiver's context. Otherwise it would use the storage and
        // timers of the sender.
        if (isReached && each.page?.isAlive) pages.run(each.page, () => each.onmessage?.({ data }));
      }
    }
    close() {
      channels.delete(this);
    }
  }
  vi.stubGlobal('BroadcastChannel', Channel);
  vi.stubGlobal('location', {
    get search() {
      const { noteId } = pages.getStore() ?? {};
      return noteId ? `?noteWindow=${noteId}` : '';
    },
  });
}

const loaded: Notepad[] = [];
/**
 * The number of windows that can be open at the same time. `startPage` returns null when all
 * copies are in use.
 */
const WINDOWS = 7;

/**
 * Loads a separate copy of the app's modules for each window. All runs use the same copies, because loading takes long.
 */
async function loadWindows(): Promise<void> {
  while (loaded.length < WINDOWS) {
    // Without the reset, the import would return the copy that is already loaded, and the windows
    // would share their state.
    vi.resetModules();
    const page = { device: outside, who: '', isAlive: true, notepad: null as never };
    const { notepad } = await pages.run(page, () => import('./testNotepad'));
    loaded.push(notepad);
  }
}

interface Typed {
  word: string;
  who: string;
  /**
   * The time of typing. Infinity means that the word may be missing at the end without an error.
   */
  at: number;
  page: Page;
  isPrivate: boolean;
}

/** A word that its author has deleted. */
interface Deleted extends Pick<Typed, 'word' | 'who' | 'at' | 'page'> {
  noteId: number;
  /** True when the server has received the deletion. */
  isGone: boolean;
}

interface DeletedLine extends Pick<Typed, 'who' | 'at' | 'page'> {
  noteId: number;
  id: string;
  text: string;
}

const holds = (html: string | undefined, word: string) => new RegExp(`\\b${word}\\b`).test(html ?? '');
const wordsOf = (text: string): string[] => text.match(/\w+/g) ?? [];

const textOfOutline = (blocks: readonly OutlineBlock[]): string =>
  blocks.map(({ text, children = [] }) => [text, ...children.map((child) => `(${child.text})`)].join(' ')).join(' | ');

type ChangeOutline = (
  blocks: readonly OutlineBlock[],
  word: string,
  below: (limit: number) => number,
) => OutlineBlock[];
const newBlock = (text: string): OutlineBlock => ({
  id: newLineId(),
  kind: 'bullet',
  text,
  source: 'user',
  anchors: [],
});
const withText = (block: OutlineBlock, text: string): OutlineBlock => ({ ...block, text, source: 'edited' });

const withWord = (blocks: readonly OutlineBlock[], begun: string, word: string): OutlineBlock[] =>
  blocks.map((block) => ({
    ...block,
    text: block.text.replace(new RegExp(`\\b${begun}\\b`), word),
    ...(block.children && { children: withWord(block.children, begun, word) }),
  }));

/**
 * Each function returns a new list and leaves `blocks` alone. `below(0)` is 0, so the functions
 * that pick a line must cope with an empty list.
 */
const outlineChanges: readonly ChangeOutline[] = [
  (blocks, word, below) => blocks.toSpliced(below(blocks.length + 1), 0, newBlock(word)),
  (blocks, word) => [...blocks, newBlock(word)],
  (blocks, word, below) => {
    const place = below(blocks.length);
    return blocks.map((block, at) => (at === place ? withText(block, `${block.text} ${word}`) : block));
  },
  // Moves a line to another place.
  (blocks, _word, below) => {
    const [moved] = blocks.slice(below(blocks.length));
    const left = blocks.filter((block) => block !== moved);
    // One line is missing from `left`, so `below(blocks.length)` also covers the place after the
    // last line.
    return moved ? left.toSpliced(below(blocks.length), 0, moved) : left;
  },
  (blocks, word, below) => {
    const place = below(blocks.length);
    const [parent] = blocks.slice(place);
    if (!parent) return [...blocks];
    return blocks.toSpliced(place, 1, {
      ...parent,
      kind: 'bullet',
      children: [...(parent.children ?? []), newBlock(word)],
    });
  },
  (blocks, _word, below) => (blocks.length > 4 ? blocks.toSpliced(below(blocks.length), 1) : [...blocks]),
  // Splits a line, as the Enter key does.
  (blocks, word, below) => {
    const place = below(blocks.length);
    const [parted] = blocks.slice(place);
    if (!parted) return [...blocks];
    const [first = '', ...rest] = parted.text.split(' ');
    // With the word w9x, "desk w1x" becomes "desk", which keeps its id and children, and a new
    // line "w1x w9x".
    return blocks.toSpliced(place, 1, withText(parted, first), newBlock([...rest, word].join(' ')));
  },
];

const idsOfPeople: Record<string, number> = { ann: 7, ben: 8, cal: 9 };

/**
 * Simulates people who edit notes on several computers. The same seed always gives the same run. Returns what went
 * wrong, for example which words were lost.
 */
export async function playNotepads(seed: number, log: (line: string) => void = () => {}): Promise<string[]> {
  await loadWindows();
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  separateWindows();
  shareLocks();
  const random = randomFrom(seed);
  const below = (limit: number) => Math.floor(random() * limit);
  const pick = <Item>(items: readonly Item[]): Item => items[below(items.length)] as Item;
  // The app's own calls of `Math.random` draw from the same generator. One more or one fewer call
  // there changes the rest of the run for a given seed.
  vi.spyOn(Math, 'random').mockImplementation(random);
  const say = (line: string) => log(`${Date.now() % 10_000_000} ${line}`);
  const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

  const server = new MemoryNotes();
  // The shared note gets id 1, and the notes of ann, ben and cal get 2, 3 and 4.
  const shared = server.add(null, 'Shared', '<h1>Shared</h1><p>begin</p>');
  for (const who of Object.keys(idsOfPeople)) server.add(who, `Of ${who}`, `<p>of ${who}</p>`);
  const devices = machines.map(newDevice);
  const living: Page[] = [];
  const typed: Typed[] = [];
  const deleted: Deleted[] = [];
  const deletedLines: DeletedLine[] = [];
  /** The windows in which each note was edited. */
  const writers = new Map<unknown, Set<Page>>();
  const wrong: string[] = [];
  // Failures for the next requests. Each request from an online computer takes the first one.
  let failures: Array<'lost' | 'unavailable' | 'broken' | 'limited' | 'refused' | 'doubled'> = [];

  /** In some runs, all requests are slow. In some, only those of `slowDevice` are. */
  const isSlowDay = random() < 0.3;
  const slowDevice = random() < 0.3 ? pick(devices) : null;
  // The delay of one direction; a request waits twice. On a slow day it is 1500 to 2499 ms, on the
  // slow computer 900 to 1399 ms, and otherwise 5 to 604 ms. The timer belongs to the window, so
  // if the window is killed meanwhile, its request goes no further.
  const wayOfRequest = () => {
    const isSlowLine = pages.getStore()?.device === slowDevice;
    const quick = isSlowLine ? 900 + below(500) : 5 + below(pick([20, 100, 600]));
    return new Promise((resolve) => setTimeout(resolve, isSlowDay ? 1500 + below(1000) : quick));
  };

  vi.stubGlobal('fetch', async (address: string, request: RequestInit) => {
    const page = pages.getStore() as Page;
    const path = new URL(address).pathname;
    const headers = new Headers(request.headers);
    const who = headers.get('Authorization')?.replace('Bearer ', '') ?? '';
    const method = request.method ?? 'GET';
    const body = request.body ? JSON.parse(String(request.body)) : {};
    // The failure is taken before the wait, so failures follow the order in which requests start.
    // Requests from an offline computer use none up.
    const failure = page.device.isOnline ? failures.shift() : undefined;
    await wayOfRequest();
    const unreachable = () => new TypeError('Failed to fetch');
    if (!page.device.isOnline) throw unreachable();
    // These three failures return before the server acts, so nothing is stored and the window has
    // to send its change again.
    if (failure === 'unavailable') return new Response('', { status: 503 });
    if (failure === 'broken') return new Response('', { status: 500 });
    if (failure === 'limited') return new Response('{}', { status: 429, headers: { 'Retry-After': '3' } });
    if (failure === 'refused' && method === 'PATCH') {
      say(`    ${who} at ${page.device.name} is refused`);
      // After the server has rejected a change, deleted text can return. This is not reported as an error.
      for (const each of deleted) each.isGone = false;
      for (const each of deletedLines) each.at = Number.POSITIVE_INFINITY;
      return new Response('{"error":{"code":"x","message":"x"}}', { status: 422 });
    }
    const act = () => server.handle(who, method, path, headers.get('Idempotency-Key'), body);
    const response = act();
    // The server handles the same request twice, as if it had been repeated on the way. The window
    // sees only the first response.
    if (failure === 'doubled') act();
    // When the AI writes the outline again, deleted lines can return. This is not reported as an error.
    if (path.endsWith(`/${shared.id}/regenerate`))
      for (const each of deletedLines) if (each.noteId === shared.id) each.at = Number.POSITIVE_INFINITY;
    const text = body.blocks ? textOfOutline(body.blocks) : (body.notes_html ?? '');
    say(
      `    ${who} at ${page.device.name} ${method} ${path.replace('/api/v1/ai_notepad', '')} ${response.status} ${failure ?? ''} ${text}`,
    );
    await wayOfRequest();
    // The server has already stored the change here, but the window sees a network error. A
    // repeated request must not add the text twice.
    if (failure === 'lost' || !page.device.isOnline) throw unreachable();
    return response;
  });

  const run = <Result>(page: Page, act: () => Result): Result => pages.run(page, act);
  server.onChange = (id) => {
    // Once the server's notes no longer contain a deleted word, its return counts as an error.
    for (const each of deleted)
      if (each.noteId === id && !holds(server.notes.get(id)?.notes_html, each.word)) each.isGone = true;
    for (const page of living) {
      // Simulates that some push events get lost.
      if (random() < 0.8)
        setTimeout(
          () => page.isAlive && page.device.isOnline && run(page, () => page.notepad.hear(id)),
          20 + below(300),
        );
    }
  };

  const startPage = (device: Device, who: string, noteId?: number): Page | null => {
    // Takes a loaded copy that no living window uses, so two open windows never share module
    // state.
    const notepad = loaded.find((each) => living.every((page) => page.notepad !== each));
    if (!notepad) return null;
    const page: Page = { notepad, device, who, isAlive: true, noteId };
    living.push(page);
    say(`${who} opens a window at ${device.name}`);
    // Starting is not awaited, because it needs simulated time that only the caller can let pass.
    void run(page, async () => {
      notepad.setOnline(device.isOnline);
      await notepad.start({ sessionId: who, currentUserId: idsOfPeople[who] as number, domain: 'acme' });
      // Sets the connection again, because it may have changed while `start` was waiting.
      notepad.setOnline(device.isOnline);
      if (noteId) await notepad.open(noteId);
    });
    return page;
  };
  const endPage = async (page: Page, how: 'stop' | 'close' | 'kill') => {
    say(`${page.who} at ${page.device.name}: ${how}`);
    const now = Date.now();
    // A killed window cannot finish storing its text, so what was typed or deleted in its last two
    // seconds is not checked.
    if (how === 'kill')
      for (const each of [...typed, ...deleted, ...deletedLines])
        if (each.page === page && now - each.at < 2000) each.at = Number.POSITIVE_INFINITY;
    if (how !== 'kill') run(page, page.notepad[how]);
    // Gives the closing window time to finish storing its text.
    if (how !== 'kill') await pass(30);
    // From here on, the window's timers do nothing and its storage is the one outside all
    // computers.
    page.isAlive = false;
    const killed = run(page, page.notepad.kill);
    // Time has to pass before the await, because the clock stands still while this function waits
    // for `killed`.
    await pass(20);
    await killed;
    // The window leaves the list last, so its copy of the modules is not given to a new window
    // before `kill` has finished.
    living.splice(living.indexOf(page), 1);
  };

  /** Deletes a word that the user has typed in this window. Returns false when there is none. */
  const takeOut = (page: Page): boolean => {
    const id = page.notepad.openNote();
    const html = run(page, page.notepad.html);
    // The index is -1 if no word of this window is still shown. Then `typed[at]` is undefined, and
    // the function returns false.
    const at = typed.findLastIndex((each) => each.page === page && holds(html, each.word));
    const { word, who } = typed[at] ?? {};
    if (!word || !who || !run(page, () => page.notepad.type((text) => text.replace(new RegExp(` ?\\b${word}\\b`), ''))))
      return false;
    // The word moves from `typed` to `deleted`, so it is no longer expected at the end.
    typed.splice(at, 1);
    if (typeof id === 'number') deleted.push({ word, who, at: Date.now(), page, noteId: id, isGone: false });
    say(`${who} at ${page.device.name} deletes ${word} in ${id}: ${run(page, page.notepad.html)}`);
    return true;
  };

  let count = 0;
  /** Changes the outline of the user's own note or of the shared one. */
  const correct = (page: Page) => {
    const { who, device, notepad } = page;
    const [own] = [...server.notes.values()].filter(({ owner }) => owner === who);
    // A window that shows a single note changes only the shared one. Other windows choose it in
    // 70% of cases.
    const note = page.noteId || random() < 0.7 ? shared : own;
    if (!note) return;
    count += 1;
    const word = `w${count}x`;
    const change = pick(outlineChanges);
    let gone = '';
    const isDone = run(page, () =>
      notepad.changeOutline(note.id, (before) => {
        const after = change(before, word, below);
        const left = textOfOutline(after);
        // Keeps only the words that the change removed. If "desk w1x" becomes "desk", `gone` still
        // contains w1x.
        gone = textOfOutline(before).replace(/\w+/g, (each) => (holds(left, each) ? '' : each));
        const lines = blocksById(after);
        for (const { id, text } of blocksById(before).values())
          if (!lines.has(id)) deletedLines.push({ who, at: Date.now(), page, noteId: note.id, id, text });
        return after;
      }),
    );
    // If the change was not accepted, the window loads the outline instead, so that a later
    // attempt can work.
    if (!isDone) return void run(page, () => notepad.readOutline(note.id));
    say(`${who} at ${device.name} corrects ${note.id}: ${textOfOutline(run(page, () => notepad.outline(note.id)))}`);
    // Words that the user has just deleted must not be reported as lost.
    for (const each of typed) if (holds(gone, each.word)) each.at = Number.POSITIVE_INFINITY;
    // Moving or deleting a line does not insert the word, so it is recorded only if the outline
    // really shows it.
    if (holds(textOfOutline(run(page, () => notepad.outline(note.id))), word))
      typed.push({ word, who, at: Date.now(), page, isPrivate: note !== shared });
  };

  /** Two people type in the same line, and pause in the middle of their words. */
  const writeTogether = async () => {
    // Both windows write in the line that is first on the server when the round begins, even if it
    // moves later.
    const line = shared.outline[0]?.id;
    for (let words = 1 + below(4); words > 0; words -= 1) {
      const writing = living.slice(0, 2).map((page) => {
        count += 1;
        return { page, word: `w${count}` };
      });
      // The word w5 grows from w5a to w5ab and w5abx. The windows take turns after each letter, so
      // unfinished words get sent and merged too.
      for (const letter of ['a', 'b', 'x']) {
        for (const each of writing) {
          const { page, word } = each;
          const next = word + letter;
          const isDone = run(page, () =>
            page.notepad.changeOutline(shared.id, (blocks) =>
              letter === 'a'
                ? blocks.map((block) => (block.id === line ? withText(block, `${block.text} ${next}`) : block))
                : withWord(blocks, word, next),
            ),
          );
          const isThere = isDone && holds(textOfOutline(run(page, () => page.notepad.outline(shared.id))), next);
          // The next letter builds on this word only if the outline shows it. After a failed step,
          // the word is not continued from text that is not there.
          if (isThere) each.word = next;
          if (isThere && letter === 'x') {
            say(`${page.who} at ${page.device.name} ends ${next} in the common line`);
            // Only finished words are recorded, because the earlier forms are meant to disappear.
            typed.push({ word: next, who: page.who, at: Date.now(), page, isPrivate: false });
          }
          await pass(below(pick([100, 500, 1500])));
        }
      }
    }
  };
  const write = (page: Page) => {
    if (random() < 0.3) return correct(page);
    // If there is no word to delete, the window types a new one instead.
    if (random() < 0.2 && takeOut(page)) return;
    count += 1;
    const word = `w${count}x`;
    const place = random();
    const isTyped = run(page, () =>
      page.notepad.type((html) => {
        const ends = [...html.matchAll(/<\/(?:p|h1)>/g)].map(({ index }) => index);
        if (ends.length === 0 || place < 0.2) return `${html}<p>${word}</p>`;
        // In "<p>begin</p>", the word w5x goes before the closing tag and gives "<p>begin
        // w5x</p>". The last element is chosen more often than the others.
        const at = place < 0.6 ? (ends.at(-1) as number) : pick(ends);
        return `${html.slice(0, at)} ${word}${html.slice(at)}`;
      }),
    );
    if (!isTyped) return;
    const id = page.notepad.openNote();
    writers.set(id, (writers.get(id) ?? new Set()).add(page));
    say(`${page.who} at ${page.device.name} types ${word} in ${id}: ${run(page, page.notepad.html)}`);
    typed.push({ word, who: page.who, at: Date.now(), page, isPrivate: id !== shared.id });
  };

  const move = async () => {
    const page = living.length > 0 ? pick(living) : null;
    // Rare events have one number of the 40 each, and the numbers from 21 on, almost half, are for
    // writing. In a window with a single note, 5 to 9 fall through to the change of connection.
    const kind = below(40);
    if (!page || kind === 0) {
      // A computer can have only one main window.
      const device = pick(devices);
      if (!living.some((each) => each.device === device)) startPage(device, pick(Object.keys(idsOfPeople)));
    } else if (kind === 1) {
      // Another user signs in on this computer, so all its windows are closed first.
      const others = living.filter((each) => each.device === page.device);
      for (const each of others) await endPage(each, 'stop');
      startPage(page.device, pick(Object.keys(idsOfPeople)));
    } else if (kind === 2) await endPage(page, 'kill');
    else if (kind === 3) await endPage(page, 'close');
    else if (kind === 4) startPage(page.device, page.who, shared.id);
    else if (kind < 9 && !page.noteId) {
      const ids = [...server.notes.values()]
        .filter((note) => (note.owner ?? page.who) === page.who)
        .map(({ id }) => id);
      const id = random() < 0.6 ? shared.id : pick(ids);
      say(`${page.who} at ${page.device.name} opens ${id}`);
      void run(page, () => page.notepad.open(id));
    } else if (kind === 9 && !page.noteId) {
      say(`${page.who} at ${page.device.name} makes a note`);
      void run(page, page.notepad.create);
    } else if (kind === 10) run(page, () => page.notepad.compose(random() < 0.5));
    else if (kind < 14) {
      const { device } = page;
      // An offline computer always comes back online. An online one goes offline in half of the
      // cases.
      device.isOnline = !device.isOnline || random() < 0.5;
      say(`${device.name} is ${device.isOnline ? 'online' : 'offline'}`);
      // The windows notice with a delay that the connection is lost or back.
      const isOnline = device.isOnline;
      // The timer reports the connection as it was at this move, even if it has changed again by
      // then. It is set outside a window, so closing one does not cancel it.
      setTimeout(() => {
        for (const each of living) if (each.device === device) run(each, () => each.notepad.setOnline(isOnline));
      }, below(1500));
    } else if (kind < 17)
      failures = Array.from({ length: 1 + below(4) }, () =>
        pick([
          'lost',
          'lost',
          'unavailable',
          'broken',
          'limited',
          'doubled',
          'doubled',
          random() < 0.2 ? 'refused' : 'lost',
        ] as const),
      );
    else if (kind < 20) await writeTogether();
    else if (kind === 20) {
      await writeTogether();
      say(`${page.who} at ${page.device.name} has the AI start over`);
      void run(page, () => page.notepad.startOver(shared.id));
    } else
      for (let left = 1 + below(6); left > 0; left -= 1) {
        write(page);
        await pass(below(400));
      }
    await pass(below(pick([50, 500, 3000])));
  };

  try {
    startPage(devices[0] as Device, 'ann');
    startPage(devices[1] as Device, 'ben');
    await pass(2000);
    for (const page of [...living]) run(page, () => void page.notepad.open(shared.id));
    await pass(1500);
    // Makes 15 to 74 moves.
    for (let left = 15 + below(pick([20, 60])); left > 0; left -= 1) await move();
    say('all is quiet');
    // From here on requests succeed and computers stay online, so differences that remain are not
    // due to the connection.
    failures = [];
    for (const device of devices) device.isOnline = true;
    for (const page of [...living]) {
      run(page, () => page.notepad.compose(false));
      run(page, () => page.notepad.setOnline(true));
    }
    await pass(90_000);
    for (const page of [...living]) void run(page, () => page.notepad.readOutline(shared.id));
    await pass(15_000);
    for (const page of living) {
      const shown = textOfOutline(run(page, () => page.notepad.outline(shared.id)));
      // After the quiet phase, each open window must show the same shared outline as the server.
      if (shown !== textOfOutline(shared.outline))
        wrong.push(`${page.who} at ${page.device.name} sees "${shown}", not "${textOfOutline(shared.outline)}"`);
    }
    for (const page of [...living]) await endPage(page, 'stop');
    // Everybody signs in once more on each computer, so that changes that are still unsent can be sent.
    for (const device of devices) {
      for (const who of Object.keys(idsOfPeople)) {
        const page = startPage(device, who);
        // On slow days a request and its answer take at least three seconds, so a long queue needs
        // more time to empty.
        await pass(isSlowDay ? 180_000 : 30_000);
        if (page) {
          // What is still in the outbox after this time would never be sent, although the
          // connection works.
          const left = run(page, () => page.notepad.state().outbox.entries);
          if (left.length > 0)
            wrong.push(`${who} at ${device.name}: ${left.length} changes wait for ever: ${JSON.stringify(left)}`);
          await endPage(page, 'stop');
        }
      }
    }
    // Joins notes and outline, because a word may have been typed in either of them.
    const texts = [...server.notes.values()].map(({ id, owner, notes_html: html, outline }) => ({
      ...{ id, owner },
      notes_html: `${html} ${textOfOutline(outline)}`,
    }));
    for (const { word, who, at, isPrivate } of typed) {
      const places = texts.filter(({ notes_html: html }) => holds(html, word));
      if (places.length === 0 && at !== Number.POSITIVE_INFINITY) wrong.push(`${word} of ${who} is lost`);
      // The shared note has no owner, so a private word that turns up there is reported too.
      if (isPrivate && places.some(({ owner }) => owner !== who)) wrong.push(`${word} of ${who} is read by others`);
    }
    // If two windows have edited a note, a word that was deleted in one of them can remain. Such notes are not checked.
    for (const { word, who, at, noteId, isGone } of deleted.filter((each) => writers.get(each.noteId)?.size === 1))
      if (isGone && at !== Number.POSITIVE_INFINITY && holds(server.notes.get(noteId)?.notes_html, word))
        wrong.push(`${word}, deleted by ${who}, is back`);
    for (const { id, outline } of server.notes.values()) {
      const words = wordsOf(textOfOutline(outline));
      // Finds words that occur more than once, and the set reports each of them once. For desk,
      // w3x, w3x, the filter gives only the second w3x.
      for (const word of new Set(words.filter((each, at) => words.indexOf(each) !== at)))
        wrong.push(`${word} stands ${words.filter((each) => each === word).length} times in ${id}`);
      for (const line of deletedLines.filter((each) => each.noteId === id && each.at !== Number.POSITIVE_INFINITY)) {
        const there = blocksById(outline).get(line.id);
        // A deleted line returns if somebody else has added text to it. This is intended.
        if (there && wordsOf(there.text).every((word) => holds(line.text, word)))
          wrong.push(`the line "${there.text}", deleted by ${line.who}, is back`);
      }
    }
    for (const { id, notes_html: html } of texts) say(`${id}: ${html}`);
    return wrong;
  } finally {
    // If the run has thrown an error, windows are still open. They must end before the next run
    // uses their module copies again.
    for (const page of [...living]) await endPage(page, 'kill');
    await pass(1000);
    // Comes last, because `endPage` and `pass` need the fake clock.
    vi.useRealTimers();
  }
}
