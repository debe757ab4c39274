import { vi } from 'vitest';
import { Chance } from '../../../tenant/demoData/chance';
import type { App } from './loadApp';

/** A message that the user has sent. */
export interface SentMessage {
  text: string;
  /** ID of the chat, or key of the thread. */
  chatId: string;
  files: string[];
  /**
   * True when the text returned to the composer, and the user then deleted or replaced it there. The server may have
   * the message nevertheless, but not twice.
   */
  isGivenUp?: true;
  /** True while the text is back in the composer. The server may have received the message nevertheless. */
  isTakenBack?: boolean;
  /**
   * True when the user has sent the message again after it returned to the composer. The first attempt may still
   * arrive, even if the second one fails.
   */
  isSentAnew?: true;
  /**
   * The app that sent the message. Each restart loads a new one, and `checkOrder` only compares messages of the same
   * app. Undefined when the user has sent the message again.
   */
  app?: App;
}

/** A line in the composer of a chat. */
interface TypedLine {
  line: string;
  chatId: string;
  /** Time of the change, because a crash loses the latest changes. */
  at: number;
  isGivenUp?: true;
}

/** Lets the simulated time pass. */
export const pass = (ms: number) => vi.advanceTimersByTimeAsync(ms);

/**
 * One run of the simulation: its random choices, what the user has done so far, and the faults found. `SendingChecks`
 * compares what the user has done with the server and the app.
 */
export class Scenario {
  readonly chance: Chance;
  /** Faults found, for example lost messages. */
  readonly wrong: string[] = [];
  private count = 0;

  readonly sent: SentMessage[] = [];
  /** Typed lines that the user has not deleted. */
  readonly typed: TypedLine[] = [];
  /** Lines that the user has deleted from a composer. */
  readonly deleted: TypedLine[] = [];
  readonly replies: { line: string; rootId: number }[] = [];
  /** Questions of the polls. */
  readonly polls: string[] = [];
  /** Texts of scheduled messages. */
  readonly scheduled: string[] = [];
  /** Texts that are being scheduled. If the page ends before the server responds, they return to the composer. */
  readonly beingScheduled = new Set<string>();
  /**
   * The user's edits of a sent message. The list is cleared when the server refuses an edit, because the expected text
   * is then uncertain.
   */
  readonly edits: { text: string; at: number }[] = [];
  /**
   * Texts that the server may still have as a draft or a scheduled message. They can return to the composer after they
   * were sent, and the checks allow this.
   */
  readonly heldElsewhere: string[] = [];
  /** Texts that the user has sent on another device. */
  readonly sentElsewhere: string[] = [];
  /** Messages that were unsent when the computer went to sleep, keyed by UUID. The app must not send them by itself. */
  readonly overslept = new Map<string, string>();
  /** True when the user was removed from a room, even if they are back. */
  wasRemoved = false;

  constructor(
    readonly seed: number,
    readonly log: (line: string) => void,
  ) {
    this.chance = new Chance(seed);
  }

  /** Returns a number that makes the next text or file name unique, for example 7-12. */
  nextNumber(): string {
    this.count += 1;
    return `${this.seed}-${this.count}`;
  }

  isHeldElsewhere(text: string): boolean {
    return this.heldElsewhere.some((body) => body.includes(text));
  }

  /** The checks find messages by their text, so two messages with different files must not have the same text. */
  isSentWithOtherFiles(text: string, files: string[]): boolean {
    return this.sent.some((each) => each.text === text && String(each.files) !== String(files));
  }

  recordSent(text: string, chatId: string, files: string[], app: App): void {
    const earlier = this.sent.filter((each) => text.includes(each.text) && !each.isGivenUp);
    const [same] = earlier.length === 1 ? earlier : [];
    if (same?.text === text && String(same.files) === String(files)) {
      if (same.isTakenBack) same.isSentAnew = true;
      same.isTakenBack = false;
      same.app = undefined;
    } else {
      for (const each of earlier) each.isGivenUp = true;
      this.sent.push({ text, chatId, files, app });
    }
    for (const [uuid, message] of this.overslept) if (message === text) this.overslept.delete(uuid);
    this.log(`      "${text}" ${files.join(' ')} to ${chatId}`);
  }

  /**
   * If the user has deleted the text `before` on another device, it may disappear from the composer on this device, so
   * the checks must not expect it there. `draft` is the text in the composer on this device.
   */
  recordDeletedElsewhere(before: string, chatId: string, draft: string): void {
    const isSeen = before.includes(draft);
    const isSent = (line: string) => this.sent.some(({ text, isTakenBack }) => !isTakenBack && text.includes(line));
    for (const each of this.typed) {
      const isGone = draft.includes(each.line) ? isSeen : !isSent(each.line);
      if (each.chatId === chatId && before.includes(each.line) && isGone) each.isGivenUp = true;
    }
    for (const each of this.sent) {
      if (draft && isSeen && each.chatId === chatId && before.includes(each.text)) each.isGivenUp = true;
    }
  }

  /** The page ends, so texts that are being scheduled return to the composer. */
  recordEndOfPage(): void {
    this.heldElsewhere.push(...this.beingScheduled);
    this.beingScheduled.clear();
  }

  /** Text that was typed just before a crash is lost, so the checks must not expect it. */
  recordCrash(): void {
    const isKept = ({ at }: { at: number }) => at < Date.now() - 260;
    for (const lines of [this.typed, this.deleted]) lines.push(...lines.splice(0).filter(isKept));
    if (!this.edits.every(isKept)) this.edits.length = 0;
  }
}
