import { existsSync } from 'node:fs';
import { mkdir, readdir, readFile, rm, stat } from 'node:fs/promises';
import { basename, join } from 'node:path';
import { annotationsPathFor } from '../../../common/annotationsFile';
import type { EditorPayload } from '../../../common/captureRecords';
import { moveIntoPlace } from '../../../common/host/moveIntoPlace';
import { removeStaleTemporaryFiles, replaceFile } from '../../../common/host/replaceFile';
import { hostLog } from '../../hostLog';
import { hostTranslator } from '../../hostTranslator';
import { canShowNotice, showNotice } from '../showNotice';
import { isStaged, unsavedFolder } from './stageRecording';

export interface SavedEditor {
  payload: EditorPayload;
  alreadySaved: boolean;
  stagedTempPath: string | null;
}

const RECORD = '.editor.json';
const DRAFT = '.draft.json';
const SAVE = '.save.json';
const ends = [RECORD, DRAFT, SAVE];

/**
 * A save that has begun. `modifiedMs` is the modification time of the file that will be replaced. Null if there is no
 * such file.
 */
interface StartedSave {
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
/** Running saves. A quit waits for them. */
const saves = new Set<Promise<void>>();
/**
 * Milliseconds for which a quit waits for a running save. Otherwise, a disk that doesn't respond would keep the app
 * from ending.
 */
const LONGEST_SAVE_MS = 30_000;

/**
 * Options for deleting a file. Windows needs several attempts while the closing page or a virus scanner still reads the
 * file.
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
 * Keeps the unsaved content of an editor on the disk, so that the editor can reopen after a crash, a quit or a
 * sign-out. The RECORD file contains the image or the path of the recording, and the DRAFT file the user's edits. The
 * SAVE file shows after a crash whether a save was completed.
 */
export class UnsavedWork {
  /** All file operations run one after another. Otherwise a late write could bring back a file that was deleted. */
  private steps: Promise<unknown> = Promise.resolve();
  private isKept = false;
  /**
   * Content that could not be written, for example because the disk was full. Keyed by the kind of file: RECORD or
   * DRAFT.
   */
  private readonly refused = new Map<string, unknown>();
  private folder: string;

  /** `person` is null if nobody was signed in when the window opened. */
  constructor(
    public person: string | null,
    readonly name = newName(),
  ) {
    this.folder = unsavedFolder(person);
  }

  /**
   * Moves the content to the folder of the user who has just signed in. Called if nobody was signed in when the window
   * opened.
   */
  giveTo(person: string): void {
    this.person = person;
    this.inTurn(async () => {
      const earlier = this.folder;
      this.folder = unsavedFolder(person);
      await mkdir(this.folder, { recursive: true });
      // Errors are ignored, because some of the files may not exist, such as the draft of an unchanged capture.
      for (const end of ends) await moveIntoPlace(join(earlier, this.name + end), this.path(end)).catch(() => {});
    });
  }

  /**
   * Writes the capture to the disk. Further calls do nothing until `forget` is called, because the image may be large.
   */
  keep(editor: SavedEditor): void {
    if (this.isKept) return;
    this.isKept = true;
    this.write(RECORD, editor);
  }

  keepDraft(draft: unknown): void {
    this.write(DRAFT, draft);
  }

  /**
   * Writes the SAVE file before a save begins. After a crash, this file shows whether the save was completed, so that a
   * saved capture doesn't open again.
   */
  async beginSave(path: string): Promise<void> {
    if (!this.isKept) return;
    this.inTurn(async () => {
      const save: StartedSave = { path, modifiedMs: await modifiedMsOf(path) };
      await replaceFile(this.path(SAVE), JSON.stringify(save));
    });
    await this.steps;
  }

  /**
   * Deletes the SAVE file after a failed save. Otherwise, if another capture is later saved under the same name, this
   * one would count as saved.
   */
  endFailedSave(): void {
    this.remove(SAVE);
  }

  forgetDraft(): void {
    this.remove(DRAFT);
  }

  /**
   * Deletes the content from the disk. The recording is deleted before its RECORD file, because a recording without
   * this file would open again after a crash.
   */
  forget(recordingPath: string | null = null): void {
    this.isKept = false;
    if (recordingPath) this.inTurn(() => rm(recordingPath, untilFree));
    // The SAVE file is deleted last. If the app crashes before that, the file shows that the capture was saved, so its
    // editor doesn't open again.
    for (const end of [DRAFT, RECORD, SAVE]) this.remove(end);
  }

  /** Resolves when all file operations so far have ended, including failed ones. */
  settled = (): Promise<unknown> => this.steps;

  /** True when closing the window would lose content, because the content could not be written to the disk. */
  isAtRisk = (): boolean => this.refused.size > 0;

  /** True while file operations are running. If the app ended now, content could be lost. */
  isBeingWritten = (): boolean => unsettled.has(this);

  /** Repeats the writes that have failed, because the disk may have free space by now. */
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
        // If the RECORD file of a recording can't be written, the user needn't be warned, because the recording itself
        // reopens after a crash.
        if ((content as SavedEditor | null)?.stagedTempPath) throw error;
        if (!this.isAtRisk()) warnNotSaved();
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

  /** Makes a quit wait for this save. Otherwise, the saved capture could open again at the next start. */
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

  /** Resolves when the content of all editors, open or closed, is on the disk. Null when nothing is being written. */
  static allSettled(): Promise<unknown> | null {
    const steps = [...saves, ...[...unsettled].map((work) => work.steps)];
    // Then waits again, because a completed save starts deleting the unsaved copy.
    return steps.length > 0 ? Promise.allSettled(steps).then(() => UnsavedWork.allSettled()) : null;
  }

  /**
   * Returns the user's unsaved work that isn't open yet, oldest first. Recordings without a RECORD file come last. If
   * such a recording was made after `signedInMs`, it is left out, because its editor is about to open.
   */
  static async left(
    person: string,
    isOpen: (name: string) => boolean,
    signedInMs: number,
  ): Promise<{ editor: SavedEditor; work: UnsavedWork }[]> {
    const folder = unsavedFolder(person);
    await claimOwnerless(folder, isOpen);
    await removeStaleTemporaryFiles(folder);
    const files = (await readdir(folder).catch(() => [] as string[])).filter((name) => !isOpen(name)).sort();
    const records = files.filter((name) => name.endsWith(RECORD));
    const read = await Promise.all(records.map((name) => UnsavedWork.read(person, name.slice(0, -RECORD.length))));
    const left = read.filter((each) => each !== null);
    // True for a recording without a RECORD file. This file is missing if the app has crashed or the disk was full.
    const isAlone = (path: string) =>
      isStaged(path) && existsSync(path) && !left.some(({ editor }) => editor.stagedTempPath === path);
    const candidates = files.map((name) => join(folder, name)).filter(isAlone);
    const times = await Promise.all(candidates.map(modifiedMsOf));
    const alone = candidates.filter((_path, index) => (times[index] ?? signedInMs) < signedInMs - CLOCK_STEP_MS);
    return [...left, ...alone.map((path) => ({ editor: recordingAlone(path), work: new UnsavedWork(person) }))];
  }

  private static async read(person: string, name: string): Promise<{ editor: SavedEditor; work: UnsavedWork } | null> {
    const work = new UnsavedWork(person, name);
    work.isKept = true;
    const parse = async (end: string) => JSON.parse(await readFile(work.path(end), 'utf8'));
    try {
      const editor = inFolder(work.folder, await parse(RECORD));
      const { stagedTempPath } = editor;
      // The recording is missing if a save has moved it, or if the app has ended while `forget` was deleting the files.
      const isGone = stagedTempPath !== null && !existsSync(stagedTempPath);
      const save: StartedSave | null = await parse(SAVE).catch(() => null);
      const isSaved = save !== null && (await isDone(save));
      // If the save of a new capture was interrupted before its image was written, its annotations are useless.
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
function warnNotSaved(): void {
  if (!canShowNotice()) return;
  const [title, body] = [hostTranslator.__('capture_not_kept'), hostTranslator.__('capture_not_kept_detail')];
  showNotice({ title, body, onClick() {} });
}

/** True when the save was completed. Only then does the file at `path` have a new modification time. */
async function isDone({ path, modifiedMs }: StartedSave): Promise<boolean> {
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

/** Corrects the path of a recording, in case the recording was moved to its user's folder. */
function inFolder(folder: string, editor: SavedEditor): SavedEditor {
  const { payload, stagedTempPath } = editor;
  if (payload.kind !== 'video' || !stagedTempPath) return editor;
  const path = join(folder, basename(stagedTempPath));
  return { ...editor, payload: { ...payload, path }, stagedTempPath: path };
}

const recordingAlone = (path: string): SavedEditor => ({
  payload: { kind: 'video', path, name: '', mode: 'annotate', filenameTemplate: 'video' },
  alreadySaved: false,
  stagedTempPath: path,
});
