import { vi } from 'vitest';
import { Chance } from '../../../tenant/demoData/chance';
import { blocksById } from '../outline/outlineTools';
import { MemoryNotes, machines } from './memoryNotes';
import { holds, outlineChanges, textOfOutline, withText, withWord, wordsOf } from './outlineChanges';
import {
  type Device,
  loaded,
  loadWindows,
  newDevice,
  type Page,
  pages,
  run,
  separateWindows,
  shareLocks,
} from './simulatedWindows';

interface Typed {
  word: string;
  who: string;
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

const idsOfPeople: Record<string, number> = { ann: 7, ben: 8, cal: 9 };

const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/** People who edit notes on several computers. */
class Notepads {
  /** What went wrong, for example which words were lost. */
  readonly wrong: string[] = [];
  private readonly server = new MemoryNotes();
  private readonly shared = this.server.add(null, 'Shared', '<h1>Shared</h1><p>begin</p>');
  private readonly devices = machines.map(newDevice);
  /** The open windows. */
  private readonly living: Page[] = [];
  private readonly typed: Typed[] = [];
  private readonly deleted: Deleted[] = [];
  private readonly deletedLines: DeletedLine[] = [];
  /** The windows in which each note was edited. */
  private readonly writers = new Map<unknown, Set<Page>>();
  /** How the next requests fail. */
  private failures: Array<'lost' | 'unavailable' | 'broken' | 'limited' | 'refused' | 'doubled'> = [];
  /** In some runs, all requests are slow. In some, only those of `slowDevice` are. */
  private readonly isSlowDay: boolean;
  private readonly slowDevice: Device | null;
  /** Number of the latest typed word. */
  private count = 0;

  constructor(
    private readonly chance: Chance,
    private readonly log: (line: string) => void,
  ) {
    for (const who of Object.keys(idsOfPeople)) this.server.add(who, `Of ${who}`, `<p>of ${who}</p>`);
    this.isSlowDay = chance.next() < 0.3;
    this.slowDevice = chance.next() < 0.3 ? chance.pick(this.devices) : null;
    this.server.onChange = (id) => this.announce(id);
  }

  private say(line: string): void {
    this.log(`${Date.now() % 10_000_000} ${line}`);
  }

  private wayOfRequest(): Promise<unknown> {
    const isSlowLine = pages.getStore()?.device === this.slowDevice;
    const quick = isSlowLine ? 900 + this.chance.below(500) : 5 + this.chance.below(this.chance.pick([20, 100, 600]));
    return new Promise((resolve) => setTimeout(resolve, this.isSlowDay ? 1500 + this.chance.below(1000) : quick));
  }

  /** Replaces the `fetch` of all windows. */
  readonly fetch = async (address: string, request: RequestInit): Promise<Response> => {
    const page = pages.getStore() as Page;
    const path = new URL(address).pathname;
    const headers = new Headers(request.headers);
    const who = headers.get('Authorization')?.replace('Bearer ', '') ?? '';
    const method = request.method ?? 'GET';
    const body = request.body ? JSON.parse(String(request.body)) : {};
    const failure = page.device.isOnline ? this.failures.shift() : undefined;
    await this.wayOfRequest();
    const unreachable = () => new TypeError('Failed to fetch');
    if (!page.device.isOnline) throw unreachable();
    if (failure === 'unavailable') return new Response('', { status: 503 });
    if (failure === 'broken') return new Response('', { status: 500 });
    if (failure === 'limited') return new Response('{}', { status: 429, headers: { 'Retry-After': '3' } });
    if (failure === 'refused' && method === 'PATCH') {
      this.say(`    ${who} at ${page.device.name} is refused`);
      // After the server has rejected a change, deleted text can return. This is not reported as an error.
      for (const each of this.deleted) each.isGone = false;
      for (const each of this.deletedLines) each.at = Number.POSITIVE_INFINITY;
      return new Response('{"error":{"code":"x","message":"x"}}', { status: 422 });
    }
    const act = () => this.server.handle(who, method, path, headers.get('Idempotency-Key'), body);
    const response = act();
    if (failure === 'doubled') act();
    // When the AI writes the outline again, deleted lines can return. This is not reported as an error.
    if (path.endsWith(`/${this.shared.id}/regenerate`))
      for (const each of this.deletedLines) if (each.noteId === this.shared.id) each.at = Number.POSITIVE_INFINITY;
    const text = body.blocks ? textOfOutline(body.blocks) : (body.notes_html ?? '');
    this.say(
      `    ${who} at ${page.device.name} ${method} ${path.replace('/api/v1/ai_notepad', '')} ${response.status} ${failure ?? ''} ${text}`,
    );
    await this.wayOfRequest();
    if (failure === 'lost' || !page.device.isOnline) throw unreachable();
    return response;
  };

  /** Tells all open windows that a note has changed on the server. */
  private announce(id: number): void {
    for (const each of this.deleted)
      if (each.noteId === id && !holds(this.server.notes.get(id)?.notes_html, each.word)) each.isGone = true;
    for (const page of this.living) {
      // Simulates that some push events get lost.
      if (this.chance.next() < 0.8)
        setTimeout(
          () => page.isAlive && page.device.isOnline && run(page, () => page.notepad.hear(id)),
          20 + this.chance.below(300),
        );
    }
  }

  private startPage(device: Device, who: string, noteId?: number): Page | null {
    const notepad = loaded.find((each) => this.living.every((page) => page.notepad !== each));
    if (!notepad) return null;
    const page: Page = { notepad, device, who, isAlive: true, noteId };
    this.living.push(page);
    this.say(`${who} opens a window at ${device.name}`);
    void run(page, async () => {
      notepad.setOnline(device.isOnline);
      await notepad.start({ sessionId: who, currentUserId: idsOfPeople[who] as number, domain: 'acme' });
      notepad.setOnline(device.isOnline);
      if (noteId) await notepad.open(noteId);
    });
    return page;
  }

  private async endPage(page: Page, how: 'stop' | 'close' | 'kill'): Promise<void> {
    this.say(`${page.who} at ${page.device.name}: ${how}`);
    const now = Date.now();
    if (how === 'kill')
      for (const each of [...this.typed, ...this.deleted, ...this.deletedLines])
        if (each.page === page && now - each.at < 2000) each.at = Number.POSITIVE_INFINITY;
    if (how !== 'kill') run(page, page.notepad[how]);
    // Gives the closing window time to finish storing its text.
    if (how !== 'kill') await pass(30);
    page.isAlive = false;
    const killed = run(page, page.notepad.kill);
    await pass(20);
    await killed;
    this.living.splice(this.living.indexOf(page), 1);
  }

  /** Deletes a word that the user has typed in this window. Returns false when there is none. */
  private takeOut(page: Page): boolean {
    const id = page.notepad.openNote();
    const html = run(page, page.notepad.html);
    const at = this.typed.findLastIndex((each) => each.page === page && holds(html, each.word));
    const { word, who } = this.typed[at] ?? {};
    if (!word || !who || !run(page, () => page.notepad.type((text) => text.replace(new RegExp(` ?\\b${word}\\b`), ''))))
      return false;
    this.typed.splice(at, 1);
    if (typeof id === 'number') this.deleted.push({ word, who, at: Date.now(), page, noteId: id, isGone: false });
    this.say(`${who} at ${page.device.name} deletes ${word} in ${id}: ${run(page, page.notepad.html)}`);
    return true;
  }

  /** Changes the outline of the user's own note or of the shared one. */
  private correct(page: Page): void {
    const { who, device, notepad } = page;
    const [own] = [...this.server.notes.values()].filter(({ owner }) => owner === who);
    const note = page.noteId || this.chance.next() < 0.7 ? this.shared : own;
    if (!note) return;
    this.count += 1;
    const word = `w${this.count}x`;
    const change = this.chance.pick(outlineChanges);
    let gone = '';
    const isDone = run(page, () =>
      notepad.changeOutline(note.id, (before) => {
        const after = change(before, word, (limit) => this.chance.below(limit));
        const left = textOfOutline(after);
        gone = textOfOutline(before).replace(/\w+/g, (each) => (holds(left, each) ? '' : each));
        const lines = blocksById(after);
        for (const { id, text } of blocksById(before).values())
          if (!lines.has(id)) this.deletedLines.push({ who, at: Date.now(), page, noteId: note.id, id, text });
        return after;
      }),
    );
    if (!isDone) return void run(page, () => notepad.readOutline(note.id));
    this.say(
      `${who} at ${device.name} corrects ${note.id}: ${textOfOutline(run(page, () => notepad.outline(note.id)))}`,
    );
    // Words that the user has just deleted must not be reported as lost.
    for (const each of this.typed) if (holds(gone, each.word)) each.at = Number.POSITIVE_INFINITY;
    if (holds(textOfOutline(run(page, () => notepad.outline(note.id))), word))
      this.typed.push({ word, who, at: Date.now(), page, isPrivate: note !== this.shared });
  }

  /** Two people type in the same line, and pause in the middle of their words. */
  private async writeTogether(): Promise<void> {
    const line = this.shared.outline[0]?.id;
    for (let words = 1 + this.chance.below(4); words > 0; words -= 1) {
      const writing = this.living.slice(0, 2).map((page) => {
        this.count += 1;
        return { page, word: `w${this.count}` };
      });
      for (const letter of ['a', 'b', 'x']) {
        for (const each of writing) {
          const { page, word } = each;
          const next = word + letter;
          const isDone = run(page, () =>
            page.notepad.changeOutline(this.shared.id, (blocks) =>
              letter === 'a'
                ? blocks.map((block) => (block.id === line ? withText(block, `${block.text} ${next}`) : block))
                : withWord(blocks, word, next),
            ),
          );
          const isThere = isDone && holds(textOfOutline(run(page, () => page.notepad.outline(this.shared.id))), next);
          if (isThere) each.word = next;
          if (isThere && letter === 'x') {
            this.say(`${page.who} at ${page.device.name} ends ${next} in the common line`);
            this.typed.push({ word: next, who: page.who, at: Date.now(), page, isPrivate: false });
          }
          await pass(this.chance.below(this.chance.pick([100, 500, 1500])));
        }
      }
    }
  }

  private write(page: Page): void {
    if (this.chance.next() < 0.3) {
      this.correct(page);
      return;
    }
    if (this.chance.next() < 0.2 && this.takeOut(page)) return;
    this.count += 1;
    const word = `w${this.count}x`;
    const place = this.chance.next();
    const isTyped = run(page, () =>
      page.notepad.type((html) => {
        const ends = [...html.matchAll(/<\/(?:p|h1)>/g)].map(({ index }) => index);
        if (ends.length === 0 || place < 0.2) return `${html}<p>${word}</p>`;
        const at = place < 0.6 ? (ends.at(-1) as number) : this.chance.pick(ends);
        return `${html.slice(0, at)} ${word}${html.slice(at)}`;
      }),
    );
    if (!isTyped) return;
    const id = page.notepad.openNote();
    this.writers.set(id, (this.writers.get(id) ?? new Set()).add(page));
    this.say(`${page.who} at ${page.device.name} types ${word} in ${id}: ${run(page, page.notepad.html)}`);
    this.typed.push({ word, who: page.who, at: Date.now(), page, isPrivate: id !== this.shared.id });
  }

  /** Plays one random action of a user, or a failure. */
  async move(): Promise<void> {
    const { chance, living, shared } = this;
    const page = living.length > 0 ? chance.pick(living) : null;
    const kind = chance.below(40);
    if (!page || kind === 0) {
      // A computer can have only one main window.
      const device = chance.pick(this.devices);
      if (!living.some((each) => each.device === device)) this.startPage(device, this.pickUser());
    } else if (kind === 1) await this.changeUser(page.device);
    else if (kind === 2) await this.endPage(page, 'kill');
    else if (kind === 3) await this.endPage(page, 'close');
    else if (kind === 4) this.startPage(page.device, page.who, shared.id);
    else if (kind < 9 && !page.noteId) this.openNote(page);
    else if (kind === 9 && !page.noteId) {
      this.say(`${page.who} at ${page.device.name} makes a note`);
      void run(page, page.notepad.create);
    } else if (kind === 10) run(page, () => page.notepad.compose(chance.next() < 0.5));
    else if (kind < 14) this.changeConnection(page.device);
    else if (kind < 17) this.planFailures();
    else if (kind < 20) await this.writeTogether();
    else if (kind === 20) {
      await this.writeTogether();
      this.say(`${page.who} at ${page.device.name} has the AI start over`);
      void run(page, () => page.notepad.startOver(shared.id));
    } else
      for (let left = 1 + chance.below(6); left > 0; left -= 1) {
        this.write(page);
        await pass(chance.below(400));
      }
    await pass(chance.below(chance.pick([50, 500, 3000])));
  }

  private pickUser(): string {
    return this.chance.pick(Object.keys(idsOfPeople));
  }

  /** Another user signs in on this computer, so all its windows are closed first. */
  private async changeUser(device: Device): Promise<void> {
    for (const each of this.living.filter((page) => page.device === device)) await this.endPage(each, 'stop');
    this.startPage(device, this.pickUser());
  }

  private openNote(page: Page): void {
    const notes = [...this.server.notes.values()].filter((note) => (note.owner ?? page.who) === page.who);
    const id = this.chance.next() < 0.6 ? this.shared.id : this.chance.pick(notes).id;
    this.say(`${page.who} at ${page.device.name} opens ${id}`);
    void run(page, () => page.notepad.open(id));
  }

  private changeConnection(device: Device): void {
    device.isOnline = !device.isOnline || this.chance.next() < 0.5;
    this.say(`${device.name} is ${device.isOnline ? 'online' : 'offline'}`);
    // The windows notice with a delay that the connection is lost or back.
    const isOnline = device.isOnline;
    setTimeout(() => {
      for (const each of this.living) if (each.device === device) run(each, () => each.notepad.setOnline(isOnline));
    }, this.chance.below(1500));
  }

  /** Lets the next one to four requests fail. */
  private planFailures(): void {
    const pickFailure = () => {
      const rare = this.chance.next() < 0.2 ? 'refused' : 'lost';
      const frequent = ['lost', 'lost', 'unavailable', 'broken', 'limited', 'doubled', 'doubled'] as const;
      return this.chance.pick([...frequent, rare] as const);
    };
    this.failures = Array.from({ length: 1 + this.chance.below(4) }, pickFailure);
  }

  /** Opens the shared note on two computers. */
  async start(): Promise<void> {
    const [one, other] = this.devices as [Device, Device];
    this.startPage(one, 'ann');
    this.startPage(other, 'ben');
    await pass(2000);
    for (const page of [...this.living]) run(page, () => void page.notepad.open(this.shared.id));
    await pass(1500);
  }

  /** Ends all failures, and gives the windows time to send and load what is left. */
  async recover(): Promise<void> {
    this.say('all is quiet');
    this.failures = [];
    for (const device of this.devices) device.isOnline = true;
    for (const page of [...this.living]) {
      run(page, () => page.notepad.compose(false));
      run(page, () => page.notepad.setOnline(true));
    }
    await pass(90_000);
    for (const page of [...this.living]) void run(page, () => page.notepad.readOutline(this.shared.id));
    await pass(15_000);
  }

  async check(): Promise<void> {
    this.checkWindows();
    await this.stop('stop');
    await this.checkUnsent();
    this.checkTyped();
    this.checkDeleted();
    for (const { id, notes_html: html, outline } of this.server.notes.values())
      this.say(`${id}: ${html} ${textOfOutline(outline)}`);
  }

  /** Closes all windows. */
  async stop(how: 'stop' | 'kill'): Promise<void> {
    for (const page of [...this.living]) await this.endPage(page, how);
  }

  /** All windows must show the same outline as the server has. */
  private checkWindows(): void {
    const there = textOfOutline(this.shared.outline);
    for (const page of this.living) {
      const shown = textOfOutline(run(page, () => page.notepad.outline(this.shared.id)));
      if (shown !== there) this.wrong.push(`${page.who} at ${page.device.name} sees "${shown}", not "${there}"`);
    }
  }

  /**
   * Everybody signs in once more on each computer, so that changes that are still unsent can be sent. None may be left.
   */
  private async checkUnsent(): Promise<void> {
    for (const device of this.devices) {
      for (const who of Object.keys(idsOfPeople)) {
        const page = this.startPage(device, who);
        await pass(this.isSlowDay ? 180_000 : 30_000);
        if (!page) continue;
        const left = run(page, () => page.notepad.state().outbox.entries);
        if (left.length > 0)
          this.wrong.push(`${who} at ${device.name}: ${left.length} changes wait for ever: ${JSON.stringify(left)}`);
        await this.endPage(page, 'stop');
      }
    }
  }

  /** Each typed word must be on the server, and a private one only in a note of its author. */
  private checkTyped(): void {
    const notes = [...this.server.notes.values()];
    for (const { word, who, at, isPrivate } of this.typed) {
      const places = notes.filter(({ notes_html: html, outline }) => holds(`${html} ${textOfOutline(outline)}`, word));
      if (places.length === 0 && at !== Number.POSITIVE_INFINITY) this.wrong.push(`${word} of ${who} is lost`);
      if (isPrivate && places.some(({ owner }) => owner !== who))
        this.wrong.push(`${word} of ${who} is read by others`);
    }
  }

  /** Deleted words and lines must not return, and no word may be there twice. */
  private checkDeleted(): void {
    const { server, wrong } = this;
    // If two windows have edited a note, a word that was deleted in one of them can remain. Such notes are not checked.
    for (const { word, who, at, noteId, isGone } of this.deleted) {
      const isChecked = this.writers.get(noteId)?.size === 1 && isGone && at !== Number.POSITIVE_INFINITY;
      if (isChecked && holds(server.notes.get(noteId)?.notes_html, word))
        wrong.push(`${word}, deleted by ${who}, is back`);
    }
    for (const { id, outline } of server.notes.values()) {
      const words = wordsOf(textOfOutline(outline));
      for (const word of new Set(words.filter((each, at) => words.indexOf(each) !== at)))
        wrong.push(`${word} stands ${words.filter((each) => each === word).length} times in ${id}`);
      for (const line of this.deletedLines.filter(
        (each) => each.noteId === id && each.at !== Number.POSITIVE_INFINITY,
      )) {
        const there = blocksById(outline).get(line.id);
        // A deleted line returns if somebody else has added text to it. This is intended.
        if (there && wordsOf(there.text).every((word) => holds(line.text, word)))
          wrong.push(`the line "${there.text}", deleted by ${line.who}, is back`);
      }
    }
  }
}

/**
 * Simulates people who edit notes on several computers. The same seed always gives the same run. Returns what went
 * wrong, for example which words were lost.
 */
export async function simulateNotepads(seed: number, log: (line: string) => void = () => {}): Promise<string[]> {
  await loadWindows();
  vi.useFakeTimers({ now: Date.parse('2024-06-01T12:00:00Z') });
  separateWindows();
  shareLocks();
  const chance = new Chance(seed);
  vi.spyOn(Math, 'random').mockImplementation(() => chance.next());
  const notepads = new Notepads(chance, log);
  vi.stubGlobal('fetch', notepads.fetch);
  try {
    await notepads.start();
    for (let left = 15 + chance.below(chance.pick([20, 60])); left > 0; left -= 1) await notepads.move();
    await notepads.recover();
    await notepads.check();
    return notepads.wrong;
  } finally {
    await notepads.stop('kill');
    await pass(1000);
    vi.useRealTimers();
  }
}
