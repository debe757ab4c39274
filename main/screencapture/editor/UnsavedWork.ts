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

  forget(): void {
    this.isKept = false;
    this.inTurn(() => Promise.all([RECORD, DRAFT].map((end) => rm(this.path(end), { force: true }))));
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

  /** What the last run left, oldest first. A recording that no window had taken over is still with the page that made it. */
  static async left(): Promise<{ editor: KeptEditor; work: UnsavedWork }[]> {
    const files = (await readdir(unsavedFolder()).catch(() => [] as string[])).sort();
    const records = files.filter((name) => name.endsWith(RECORD));
    const left = (await Promise.all(records.map((name) => UnsavedWork.read(name.slice(0, -RECORD.length))))).filter(
      (each) => each !== null,
    );
    const isHeld = (path: string) => left.some(({ editor }) => editor.stagedTempPath === path);
    const dropped = files.map((name) => join(unsavedFolder(), name)).filter((path) => isStaged(path) && !isHeld(path));
    await Promise.all(dropped.map((path) => rm(path, { force: true }).catch(() => {})));
    return left;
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
