import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { annotationsPathFor } from '../../../common/annotationsFile';
import type { EditorPayload } from '../../../common/captureRecords';
import { moveIntoPlace } from '../../../common/host/moveIntoPlace';
import { removeLeftTemporaries, replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { canShowNotice, showNotice } from '../showNotice';
import { isStaged, unsavedFolder } from './stageRecording';

export interface KeptEditor {
  payload: EditorPayload;
  alreadySaved: boolean;
  stagedTempPath: string | null;
}

const RECORD = '.editor.json';
const DRAFT = '.draft.json';
const SAVE = '.save.json';
const ends = [RECORD, DRAFT, SAVE];

/** Where a save was going, and since when the file that lay there before had its content. */
interface BegunSave {
  path: string;
  modifiedMs: number | null;
}

const modifiedMsOf = (path: string): Promise<number | null> =>
  stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => null,
  );

/** Files are dated by a clock that goes in steps. */
const CLOCK_STEP_MS = 10;

const unsettled = new Set<UnsavedWork>();
/** Saves that are writing their file. */
const saves = new Set<Promise<void>>();
/** A disk that stands still must not keep the application from ending: the window then opens again. */
const LONGEST_SAVE_MS = 30_000;

/** Windows removes no file that the closing page or a scanner still reads; one that stayed would open again. */
const untilFree = { force: true, recursive: true, maxRetries: 10, retryDelay: 200 };

let named = 0;

/** Two that are opened in one moment are found in their order as well. */
function newName(): string {
  named += 1;
  return `open-${Date.now()}-${String(named).padStart(6, '0')}`;
}

/** What one editor window holds unsaved, kept on the disk so that its person can have the window again. */
export class UnsavedWork {
  /** Each step waits for the one before: a late write must not bring back what was forgotten. */
  private steps: Promise<unknown> = Promise.resolve();
  private isKept = false;
  /** What the disk did not take, by the end of its file's name. */
  private readonly refused = new Map<string, unknown>();
  private folder: string;

  /** `person` is null over the sign-in page. */
  constructor(
    public person: string | null,
    readonly name = newName(),
  ) {
    this.folder = unsavedFolder(person);
  }

  /** Somebody has signed in beside the open window: from now on it is theirs. */
  giveTo(person: string): void {
    this.person = person;
    this.inTurn(async () => {
      const earlier = this.folder;
      this.folder = unsavedFolder(person);
      await mkdir(this.folder, { recursive: true });
      // Mostly there is no file to move yet.
      for (const end of ends) await moveIntoPlace(join(earlier, this.name + end), this.path(end)).catch(() => {});
    });
  }

  /** Once for a window: its picture may be large. */
  keep(editor: KeptEditor): void {
    if (this.isKept) return;
    this.isKept = true;
    this.write(RECORD, editor);
  }

  keepDraft(draft: unknown): void {
    this.write(DRAFT, draft);
  }

  /** A save comes next: whoever finds it done after a crash needs no window for it any more. */
  async beginSave(path: string): Promise<void> {
    if (!this.isKept) return;
    this.inTurn(async () => {
      const save: BegunSave = { path, modifiedMs: await modifiedMsOf(path) };
      await replaceFile(this.path(SAVE), JSON.stringify(save));
    });
    await this.steps;
  }

  /** The save has failed: its place is free, and what another one puts there must not pass for this. */
  endFailedSave(): void {
    this.remove(SAVE);
  }

  forgetDraft(): void {
    this.remove(DRAFT);
  }

  /** A recording goes before its record, without which it would be taken for one that nobody has saved. */
  forget(recordingPath: string | null = null): void {
    this.isKept = false;
    if (recordingPath) this.inTurn(() => rm(recordingPath, untilFree));
    // The record goes before what tells that it was saved.
    for (const end of [DRAFT, RECORD, SAVE]) this.remove(end);
  }

  /** Resolves when everything so far is on the disk, or was refused by it. */
  settled = (): Promise<unknown> => this.steps;

  /** Whether something would be lost with the window, since the disk refused it. */
  isAtRisk = (): boolean => this.refused.size > 0;

  /** Whether something would go with the application, were it to end now. */
  isBeingWritten = (): boolean => unsettled.has(this);

  /** Writes once more what the disk refused: there may be room by now. */
  async tryAgain(): Promise<void> {
    for (const [end, content] of this.refused) this.write(end, content);
    await this.steps;
  }

  private path = (end: string): string => join(this.folder, this.name + end);

  private write(end: string, content: unknown): void {
    this.inTurn(async () => {
      try {
        await mkdir(this.folder, { recursive: true });
        await replaceFile(this.path(end), JSON.stringify(content ?? null));
        this.refused.delete(end);
      } catch (error) {
        // A recording is found also without its record.
        if ((content as KeptEditor | null)?.stagedTempPath) throw error;
        if (!this.isAtRisk()) sayNotKept();
        this.refused.set(end, content);
        throw error;
      }
    });
  }

  private remove(end: string): void {
    this.inTurn(() => {
      this.refused.delete(end);
      return rm(this.path(end), untilFree);
    });
  }

  private inTurn(step: () => Promise<unknown>): void {
    const steps = this.steps
      .then(step)
      .catch((error) => hostLog.error('[screencapture:editor] unsaved work could not be kept', error))
      .then(() => {
        if (this.steps === steps) unsettled.delete(this);
      });
    this.steps = steps;
    unsettled.add(this);
  }

  /** The application waits for this save: a full disk may not have taken the note of it, and it would be offered again. */
  static settleAfter(save: Promise<unknown>): void {
    const wait: Promise<void> = new Promise<void>((resolve) => {
      const timer = setTimeout(resolve, LONGEST_SAVE_MS);
      const end = () => {
        clearTimeout(timer);
        resolve();
      };
      save.then(end, end);
    }).then(() => void saves.delete(wait));
    saves.add(wait);
  }

  /** What closed windows held may still be on its way to the disk; null when nothing is. */
  static allSettled(): Promise<unknown> | null {
    const steps = [...saves, ...[...unsettled].map((work) => work.steps)];
    // What was saved is forgotten after that.
    return steps.length > 0 ? Promise.allSettled(steps).then(() => UnsavedWork.allSettled()) : null;
  }

  /**
   * What the person has left, oldest first. What belongs to nobody becomes theirs: it was made over the sign-in page. What
   * `isOpen` names is in use, and a recording made since they signed in will be opened by whoever made it.
   */
  static async left(
    person: string,
    isOpen: (name: string) => boolean,
    signedInMs: number,
  ): Promise<{ editor: KeptEditor; work: UnsavedWork }[]> {
    const folder = unsavedFolder(person);
    await claimOwnerless(folder, isOpen);
    await removeLeftTemporaries(folder);
    const files = (await readdir(folder).catch(() => [] as string[])).filter((name) => !isOpen(name)).sort();
    const records = files.filter((name) => name.endsWith(RECORD));
    const read = await Promise.all(records.map((name) => UnsavedWork.read(person, name.slice(0, -RECORD.length))));
    const left = read.filter((each) => each !== null);
    // The application ended before the recording's window was on record, or the disk was full then.
    const isAlone = (path: string) =>
      isStaged(path) && existsSync(path) && !left.some(({ editor }) => editor.stagedTempPath === path);
    const candidates = files.map((name) => join(folder, name)).filter(isAlone);
    const times = await Promise.all(candidates.map(modifiedMsOf));
    const alone = candidates.filter((_path, index) => (times[index] ?? signedInMs) < signedInMs - CLOCK_STEP_MS);
    return [...left, ...alone.map((path) => ({ editor: recordingAlone(path), work: new UnsavedWork(person) }))];
  }

  private static async read(person: string, name: string): Promise<{ editor: KeptEditor; work: UnsavedWork } | null> {
    const work = new UnsavedWork(person, name);
    work.isKept = true;
    const parse = async (end: string) => JSON.parse(await readFile(work.path(end), 'utf8'));
    try {
      const editor = inFolder(work.folder, await parse(RECORD));
      const { stagedTempPath } = editor;
      // The window went while its recording was being saved.
      const isGone = stagedTempPath !== null && !existsSync(stagedTempPath);
      const save: BegunSave | null = await parse(SAVE).catch(() => null);
      const isSaved = save !== null && (await isDone(save));
      // What is drawn on a picture gets its place before the picture itself.
      if (save?.modifiedMs === null && !isSaved) await rm(annotationsPathFor(save.path), { force: true });
      if (isGone || isSaved) {
        work.forget(stagedTempPath);
        await work.steps;
        return null;
      }
      if (save) work.endFailedSave();
      const draft = await parse(DRAFT).catch(() => null);
      return { editor: draft === null ? editor : { ...editor, payload: { ...editor.payload, draft } }, work };
    } catch (error) {
      hostLog.error('[screencapture:editor] unsaved work could not be read', error);
      return null;
    }
  }
}

/** The window may go without a question, as with the computer's power. */
function sayNotKept(): void {
  if (!canShowNotice()) return;
  const [title, body] = [hostTranslator.__('capture_not_kept'), hostTranslator.__('capture_not_kept_detail')];
  showNotice({ title, body, onClick() {} });
}

/** Files get their place when they are whole: another one than before is the saved one. */
async function isDone({ path, modifiedMs }: BegunSave): Promise<boolean> {
  const now = await modifiedMsOf(path);
  return now !== null && now !== modifiedMs;
}

async function claimOwnerless(folder: string, isOpen: (name: string) => boolean): Promise<void> {
  const ownerless = unsavedFolder(null);
  const entries = await readdir(ownerless, { withFileTypes: true }).catch(() => []);
  const files = entries.filter((entry) => entry.isFile() && !isOpen(entry.name));
  if (files.length === 0) return;
  await mkdir(folder, { recursive: true });
  for (const { name } of files) {
    await moveIntoPlace(join(ownerless, name), join(folder, name)).catch((error) => {
      hostLog.error('[screencapture:editor] unsaved work could not be handed over', error);
    });
  }
}

/** A recording lies beside its record, wherever it lay when that was written. */
function inFolder(folder: string, editor: KeptEditor): KeptEditor {
  const { payload, stagedTempPath } = editor;
  if (payload.kind !== 'video' || !stagedTempPath) return editor;
  const path = join(folder, basename(stagedTempPath));
  return { ...editor, payload: { ...payload, path }, stagedTempPath: path };
}

const recordingAlone = (path: string): KeptEditor => ({
  payload: { kind: 'video', path, name: '', mode: 'annotate', filenameTemplate: 'video' },
  alreadySaved: false,
  stagedTempPath: path,
});
