import { setTimeout as wait } from 'node:timers/promises';
import { isPlainObject } from '../../../../../common/isRecord';
import { messageOf } from '../../../../../common/messageOf';
import { monotonicTime } from '../../../../../common/monotonicTime';
import { zozuriChannels as channels } from '../../../../../common/zozuri/zozuriChannels';
import { newLocalNote } from '../../notes/createNoteHandlers';
import { readZozuriSettings } from '../../zozuriSettings';
import type { LocalNote, ManagerContext } from '../managerContext';
import { type SessionTurn, segmentsOf, transcriptOf } from './sessionTurns';

const FLUSH_WAIT_MS = 1500;
const PANEL_RESPONSE_TIMEOUT_MS = 1500;

/** Everything that is known about one meeting, from its start until its note is finished. */
export interface MeetingRecord {
  /** Number of the meeting. All its transcript lines contain this number as `capture`. */
  number: number;
  /** In milliseconds of `monotonicTime`, like `endedAt`. */
  startedAt: number | null;
  endedAt: number | null;
  turns: SessionTurn[];
  /** Settles when the last lines of the meeting are transcribed. */
  drain: Promise<unknown> | null;
  finalizing: Promise<void> | null;
  hasNote: boolean;
  /** The note template that the user has chosen in the panel. */
  templateId: string | null;
  finals: number;
  errors: number;
  note: LocalNote;
}

interface PanelContent {
  transcript: string;
  notes: string;
}

let count = 0;

export const newMeeting = (note = newLocalNote()): MeetingRecord => ({
  number: ++count,
  startedAt: null,
  endedAt: null,
  turns: [],
  drain: null,
  finalizing: null,
  hasNote: false,
  templateId: null,
  finals: 0,
  errors: 0,
  note,
});

const textOf = (value: unknown): string => (typeof value === 'string' ? value.trim() : '');

const captureDurationSec = ({ startedAt, endedAt }: MeetingRecord): number | null =>
  startedAt === null ? null : Math.max(Math.round(((endedAt ?? monotonicTime()) - startedAt) / 1000), 0);

const mainSideTranscript = (meeting: MeetingRecord): string =>
  transcriptOf(meeting.turns, meeting.endedAt ?? monotonicTime());

/** Creates the content of a note from a capture, and passes it to the host. */
export function createNoteFinalizer(context: ManagerContext) {
  const { log, options, settingsPath } = context;
  const hasPanel = options.panelEnabled !== false;
  let resolveSave: ((content: unknown) => void) | null = null;
  let last: Promise<void> = Promise.resolve();

  context.listen(channels.saveNotes, (_event, content) => resolveSave?.(content));

  /**
   * Returns the transcript and the notes from the panel. Null when there is no panel, or when it doesn't respond in
   * time.
   */
  async function requestPanelContent(): Promise<PanelContent | null> {
    if (!hasPanel) return null;
    const limit = options.panelContentTimeoutMs ?? PANEL_RESPONSE_TIMEOUT_MS;
    const response = new Promise<unknown>((resolve) => {
      resolveSave = resolve;
    });
    context.surface.requestSave();
    const content = await Promise.race([response, wait(limit, null)]);
    if (isPlainObject(content)) return { transcript: textOf(content.transcript), notes: textOf(content.notes) };
    const missing = `panel did not answer request-save within ${limit}ms`;
    log('log', `[zozuri][call-end] ${missing} — using main-side transcript`);
    return null;
  }

  async function generateNotes(
    meeting: MeetingRecord,
    content: PanelContent & { promptType: string; templateId?: unknown },
  ) {
    const { transcript, notes, promptType } = content;
    const delegating = 'delegating summarization to host (onSummarizeRequested)';
    log('log', `[zozuri] generate-notes requested, promptType=${promptType || 'enhanced-notes'} — ${delegating}`);
    context.surface.sendNotesProcessing();
    try {
      if (options.onSummarizeRequested) {
        const templateId = textOf(String(content.templateId ?? '')) || meeting.templateId;
        const durationSec = captureDurationSec(meeting);
        const segments = segmentsOf(meeting.turns);
        await options.onSummarizeRequested({ transcript, notes, promptType, durationSec, segments, templateId });
        meeting.hasNote = true;
      } else log('log', '[zozuri] no onSummarizeRequested host hook — summarization skipped');
      context.surface.sendNotesResult({ text: '' });
    } catch (error) {
      const message = messageOf(error) || 'Unknown error';
      log('error', `[zozuri] generate-notes error: ${message}`);
      context.surface.sendNotesError({ message });
    }
  }

  /**
   * Passes a finished meeting to the host process. Waits for the previous meeting, because the order must not change.
   */
  async function finalize(meeting: MeetingRecord, before: Promise<void>): Promise<void> {
    const flush = options.callEndFlushWaitMs ?? FLUSH_WAIT_MS;
    // Waits until everything is transcribed, however long it takes.
    await Promise.allSettled([flush > 0 && wait(flush), meeting.drain, before]);
    const panel = await requestPanelContent();
    const transcript = panel?.transcript || mainSideTranscript(meeting);
    const notes = panel?.notes ?? '';
    if (!transcript && !notes) {
      log('log', '[zozuri][call-end] nothing captured — no note to finalize');
      const counts = `mainTranscriptLines=${meeting.turns.length} transcriptFinals=${meeting.finals}`;
      const seen = `panelAnswered=${panel !== null} panelTranscriptChars=0 ${counts} errorTranscripts=${meeting.errors}`;
      log('log', `[zozuri][diag] empty finalize: ${seen} — nothing is saved and no message is shown`);
      const durationSec = captureDurationSec(meeting) ?? 0;
      context.emit('call-end-finalize', { finalized: false, reason: 'empty', durationSec });
      return;
    }
    const source = panel?.transcript ? 'panel' : 'main-transcript';
    const size = `transcript ${transcript.length} chars, notes ${notes.length} chars`;
    log('log', `[zozuri][call-end] finalizing note (${size}, source=${source})`);
    const promptType = readZozuriSettings(settingsPath()).defaultPromptTemplateId;
    await generateNotes(meeting, { transcript, notes, promptType });
    context.emit('call-end-finalize', { finalized: true });
  }

  return {
    requestPanelContent,
    generateNotes,
    /**
     * Finishes the note of a meeting. If called again, returns the same promise. To finish the note again, set
     * `finalizing` to null first.
     */
    finalizeNote(meeting: MeetingRecord): Promise<void> {
      if (options.callEndFinalizeEnabled === false) {
        log('log', '[zozuri][call-end] finalize disabled by host — note left open');
        return Promise.resolve();
      }
      if (!meeting.finalizing) {
        last = finalize(meeting, last);
        meeting.finalizing = last;
      }
      return meeting.finalizing;
    },
    /** Settles when the note of the last stopped meeting is finished. */
    lastFinalized: () => last,
  };
}

export type NoteFinalizer = ReturnType<typeof createNoteFinalizer>;
