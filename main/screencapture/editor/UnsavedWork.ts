import { mkdir, readdir, readFile, rm } from 'node:fs/promises';
import { join } from 'node:path';
import type { EditorPayload } from '../../../common/captureRecords';
import { hostLog } from '../../hostLog';
import { replaceFile } from '../saving/replaceFile';
import { isStaged, unsavedFolder } from './stageRecording';

export interface KeptEditor {
  payload: EditorPayload;
  alreadySaved: boolean;
  stagedTempPath: string | null;
}

const RECORD = '.editor.json';
const DRAFT = '.draft.json';

/** What one editor window holds unsaved, kept on the disk so that the window can open again after a quit or a crash. */
export class UnsavedWork {
  /** Each step waits for the one before: a late write must not bring back what was forgotten. */
  private steps: Promise<unknown> = Promise.resolve();
  private isKept = false;

  constructor(private readonly name = `open-${Date.now()}-${Math.floor(Math.random() * 1e9)}`) {}

  /** Once for a window: its picture may be large. */
  keep(editor: KeptEditor): void {
    if (this.isKept) return;
    this.isKept = true;
    this.write(RECORD, editor);
  }

  keepDraft(draft: unknown): void {
    this.write(DRAFT, draft);
  }

  forgetDraft(): void {
    this.inTurn(() => rm(this.path(DRAFT), { force: true }));
  }

  forget(): void {
    this.isKept = false;
    this.forgetDraft();
    this.inTurn(() => rm(this.path(RECORD), { force: true }));
  }

  /** Resolves when everything so far is on the disk. */
  settled = (): Promise<unknown> => this.steps;

  private path = (end: string): string => join(unsavedFolder(), this.name + end);

  private write(end: string, content: unknown): void {
    this.inTurn(async () => {
      await mkdir(unsavedFolder(), { recursive: true });
      await replaceFile(this.path(end), JSON.stringify(content ?? null));
    });
  }

  private inTurn(step: () => Promise<unknown>): void {
    this.steps = this.steps.then(step).catch((error) => {
      hostLog.error('[screencapture:editor] unsaved work could not be kept', error);
    });
  }

  /** What the last run left, oldest first. */
  static async left(): Promise<{ editor: KeptEditor; work: UnsavedWork }[]> {
    const files = (await readdir(unsavedFolder()).catch(() => [] as string[])).sort();
    const records = files.filter((name) => name.endsWith(RECORD));
    const read = await Promise.all(records.map((name) => UnsavedWork.read(name.slice(0, -RECORD.length))));
    const left = read.filter((each) => each !== null);
    // The application ended before the recording's window was on record, or the disk was full then.
    const isAlone = (path: string) => isStaged(path) && !left.some(({ editor }) => editor.stagedTempPath === path);
    const alone = files.map((name) => join(unsavedFolder(), name)).filter(isAlone);
    return [...left, ...alone.map((path) => ({ editor: recordingAlone(path), work: new UnsavedWork() }))];
  }

  private static async read(name: string): Promise<{ editor: KeptEditor; work: UnsavedWork } | null> {
    const work = new UnsavedWork(name);
    work.isKept = true;
    const parse = async (end: string) => JSON.parse(await readFile(work.path(end), 'utf8'));
    try {
      const editor: KeptEditor = await parse(RECORD);
      const draft = await parse(DRAFT).catch(() => null);
      return { editor: draft === null ? editor : { ...editor, payload: { ...editor.payload, draft } }, work };
    } catch (error) {
      hostLog.error('[screencapture:editor] unsaved work could not be read', error);
      return null;
    }
  }
}

const recordingAlone = (path: string): KeptEditor => ({
  payload: { kind: 'video', path, name: '', mode: 'annotate', filenameTemplate: 'video' },
  alreadySaved: false,
  stagedTempPath: path,
});
