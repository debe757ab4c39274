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

/**
 * A save that has begun. `modifiedMs` is the modification time of the existing file that it replaces, or null if there
 * is none.
 */
interface BegunSave {
  path: string;
  modifiedMs: number | null;
}

const modifiedMsOf = (path: string): Promise<number | null> =>
  stat(path).then(
    ({ mtimeMs }) => mtimeMs,
    () => null,
  );

/** Milliseconds by which a file's modification time can be behind the clock. */
const CLOCK_STEP_MS = 10;

const unsettled = new Set<UnsavedWork>();
/** Saves that are still writing their file. */
const saves = new Set<Promise<void>>();
/**
 * Milliseconds for which a save can delay the end of the app, in case the disk doesn't respond. The editor then reopens
 * at the next start.
 */
const LONGEST_SAVE_MS = 30_000;

/**
 * Options for deleting a file, with several retries. Windows can't delete a file while the closing page or a virus
 * scanner reads it. If the file remained, it would open in an editor again.
 */
const untilFree = { force: true, recursive: true, maxRetries: 10, retryDelay: 200 };

let named = 0;

/**
 * Returns a name with the time and a number, so that editors that were opened in the same millisecond keep their order.
 */
function newName(): string {
  named += 1;
  return `open-${Date.now()}-${String(named).padStart(6, '0')}`;
}

/**
 * Keeps the unsaved content of one editor window on disk, so that its user gets the window back after a crash, a quit
 * or a sign-out. The RECORD file contains the capture (only the path of a recording), and the DRAFT file the user's
 * edits. The SAVE file exists while the capture is being saved.
 */
export class UnsavedWork {
  /** All file operations run one after another. Otherwise a late write could bring back a file that was deleted. */
  private steps: Promise<unknown> = Promise.resolve();
  private isKept = false;
  /**
   * Content that could not be written, for example because the disk was full. Keyed by the kind of file: RECORD, DRAFT
   * or SAVE.
   */
  private readonly refused = new Map<string, unknown>();
  private folder: string;

  /** `person` is null if the window was opened before the sign-in. */
  constructor(
    public person: string | null,
    readonly name = newName(),
  ) {
    this.folder = unsavedFolder(person);
  }

  /** Called when a user signs in while the window is open. The work then belongs to them. */
  giveTo(person: string): void {
    this.person = person;
    this.inTurn(async () => {
      const earlier = this.folder;
      this.folder = unsavedFolder(person);
      await mkdir(this.folder, { recursive: true });
      // Moving fails for files that don't exist, such as the draft of an unchanged capture.
      for (const end of ends) await moveIntoPlace(join(earlier, this.name + end), this.path(end)).catch(() => {});
    });
  }

  /** Writes the capture to the disk, but only once for each window, because the image may be large. */
  keep(editor: KeptEditor): void {
    if (this.isKept) return;
    this.isKept = true;
    this.write(RECORD, editor);
  }

  keepDraft(draft: unknown): void {
    this.write(DRAFT, draft);
  }

  /**
   * Called before a save. The SAVE file is needed if the app crashes: it shows whether the save was completed, so that
   * a saved capture doesn't open again.
   */
  async beginSave(path: string): Promise<void> {
    if (!this.isKept) return;
    this.inTurn(async () => {
      const save: BegunSave = { path, modifiedMs: await modifiedMsOf(path) };
      await replaceFile(this.path(SAVE), JSON.stringify(save));
    });
    await this.steps;
  }

  /**
   * Called when a save has failed. If the SAVE file remained, another capture that is later saved under the same name
   * would be mistaken for this one.
   */
  endFailedSave(): void {
    this.remove(SAVE);
  }

  forgetDraft(): void {
    this.remove(DRAFT);
  }

  /**
   * Deletes the content from the disk. The recording must be deleted before its RECORD file. If the app crashed in
   * between, a recording without that file would count as unsaved and open again.
   */
  forget(recordingPath: string | null = null): void {
    this.isKept = false;
    if (recordingPath) this.inTurn(() => rm(recordingPath, untilFree));
    // The SAVE file is deleted last. If the app crashes before that, this file shows at the next start that the capture
    // was saved, so the editor doesn't open again.
    for (const end of [DRAFT, RECORD, SAVE]) this.remove(end);
  }

  /** Resolves when all file operations so far have ended, including failed ones. */
  settled = (): Promise<unknown> => this.steps;

  /** True when content would be lost with the window, because it could not be written to the disk. */
  isAtRisk = (): boolean => this.refused.size > 0;

  /** True while file operations are running. If the app ended now, content could be lost. */
  isBeingWritten = (): boolean => unsettled.has(this);

  /** Repeats the writes that have failed. The disk may have free space by now. */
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
        // A recording isn't lost without its RECORD file, so the user needn't be warned.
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

  /**
   * Makes the app wait for this save before it ends. Otherwise, the capture could open again although it was saved. The
   * SAVE file prevents this too, but can't be written on a full disk.
   */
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

  /**
   * Resolves when the content of all editors is on the disk, including those that have closed. Null when nothing is
   * being written.
   */
  static allSettled(): Promise<unknown> | null {
    const steps = [...saves, ...[...unsettled].map((work) => work.steps)];
    // Checks again, because after a save the unsaved copy is deleted, which also takes time.
    return steps.length > 0 ? Promise.allSettled(steps).then(() => UnsavedWork.allSettled()) : null;
  }

  /**
   * Returns the user's unsaved work, oldest first, including work from before their sign-in. Leaves out editors that
   * are already open (`isOpen`). Also leaves out recordings made since `signedInMs`, because these are about to open in
   * their own window.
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
    // True for a recording that has no RECORD file, because the app ended too early or the disk was full.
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
      // The recording is missing because a save has moved it, or because the app ended while `forget` was deleting the
      // files.
      const isGone = stagedTempPath !== null && !existsSync(stagedTempPath);
      const save: BegunSave | null = await parse(SAVE).catch(() => null);
      const isSaved = save !== null && (await isDone(save));
      // A new capture's annotations are saved before its image. If there is no image, the save was interrupted, and the
      // annotations are useless.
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

/** Warns the user that the capture exists only in its window, so a crash or a power failure would lose it. */
function sayNotKept(): void {
  if (!canShowNotice()) return;
  const [title, body] = [hostTranslator.__('capture_not_kept'), hostTranslator.__('capture_not_kept_detail')];
  showNotice({ title, body, onClick() {} });
}

/**
 * True when the save was completed. The file then has a new modification time, because a file is moved to its path only
 * when it is complete.
 */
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

/** Corrects the path of a recording. It is always in the folder of its RECORD file, which may have been moved. */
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
