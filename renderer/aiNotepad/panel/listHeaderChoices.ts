/*
 * Holds the tables of choices for sorting the list of notes and for creating a note. `label` is a
 * translation key, so code that shows a choice must translate it first.
 */
import { ClipboardPaste, type LucideIcon, Mic, Upload, Zap } from 'lucide-react';
import type { ListSort } from '../list/listViewStorage';

export const sortOptions: ReadonlyArray<{ key: ListSort; label: string }> = [
  { key: 'edited', label: 'ai_notepad_sort_updated' },
  { key: 'created', label: 'ai_notepad_sort_created' },
  { key: 'title', label: 'ai_notepad_sort_title' },
];

export type CaptureAction = 'record_meeting' | 'record' | 'upload' | 'paste' | 'quick_note';

interface CaptureChoice {
  /**
   * Leaving out 'record_meeting' makes the compiler reject an entry for it in the table below,
   * while code that takes a `CaptureAction` can still receive it.
   */
  key: Exclude<CaptureAction, 'record_meeting'>;
  label: string;
  icon: LucideIcon;
  needsConnection: boolean;
}

/** Menu items for creating a note, besides those for an empty note and a recorded meeting. */
export const captureActions: readonly CaptureChoice[] = [
  { key: 'record', label: 'ai_notepad_record_voice_note', icon: Mic, needsConnection: true },
  { key: 'upload', label: 'ai_notepad_upload', icon: Upload, needsConnection: true },
  { key: 'paste', label: 'ai_notepad_paste_text', icon: ClipboardPaste, needsConnection: true },
  { key: 'quick_note', label: 'ai_notepad_quick_note', icon: Zap, needsConnection: false },
];
