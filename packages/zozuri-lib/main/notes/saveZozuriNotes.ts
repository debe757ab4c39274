/*
 * Finds or creates the folder of a note, writes its texts there and renames it when a better title
 * is known. A save without a usable folder creates one, and saving AI notes for such a note goes
 * through the same path. Errors while writing or renaming are caught and returned as unsuccessful
 * results, so callers must check `success`.
 */
import { existsSync, renameSync } from 'node:fs';
import { basename, dirname } from 'node:path';
import { messageOf } from '../../../../common/messageOf';
import {
  freePath,
  makeNoteFolder,
  type NoteTexts,
  noteRootIn,
  readNoteEvent,
  writeNoteEvent,
  writeNoteTexts,
} from './noteFiles';
import { getNoteFolderName, sanitizeFolderName } from './noteFolderName';

type SaveResult = { success: true; folderPath: string } | { success: false; error: string };

interface NoteToSave extends Partial<NoteTexts> {
  documentsPath: string;
  existingNoteDir?: string | null;
  eventTitle?: unknown;
}

const say = (text: string) => console.log(`[zozuri][save] ${text}`);
const failed = (error: unknown): SaveResult => ({ success: false, error: messageOf(error) || 'Unknown error' });

/**
 * A folder that no longer exists is treated like none. The new one is named after the first usable
 * text: AI notes, then notes, then transcript. Errors are left to the caller's try block.
 */
function folderFor({ documentsPath, existingNoteDir, transcript, notes, aiNotes }: NoteToSave): string {
  if (existingNoteDir && existsSync(existingNoteDir)) {
    say(`using existing folder: ${existingNoteDir}`);
    return existingNoteDir;
  }
  const folder = makeNoteFolder(noteRootIn(documentsPath), getNoteFolderName(aiNotes, notes, transcript));
  say(`created note folder: ${folder}`);
  return folder;
}

/** Saves a note as a folder of text files in the user's documents. */
export function saveZozuriNotes(note: NoteToSave): SaveResult {
  const { transcript = '', notes = '', aiNotes = '', eventTitle } = note;
  // Checked before a folder is made, so that blank texts don't leave an empty folder behind.
  if (![transcript, notes, aiNotes].some((text) => text.trim())) {
    say('skipped — nothing to save');
    return { success: false, error: 'Nothing to save' };
  }
  try {
    const folderPath = folderFor(note);
    // Replaces all three files, so a text that the caller leaves out becomes an empty file.
    // `updateAiNotesFile` changes just one.
    writeNoteTexts(folderPath, { transcript, notes, aiNotes });
    say(`wrote 3 files to: ${folderPath} | transcript: ${transcript.length} chars | notes: ${notes.length} chars`);
    if (typeof eventTitle === 'string' && eventTitle.trim()) {
      // Merges the title into the stored event, which keeps other fields such as `eventStart`.
      writeNoteEvent(folderPath, { ...readNoteEvent(folderPath), eventTitle: eventTitle.trim() });
    }
    return { success: true, folderPath };
  } catch (error) {
    console.error(`[zozuri][save] ERROR writing files: ${messageOf(error)} | dir: ${note.existingNoteDir ?? '(new)'}`);
    return failed(error);
  }
}

/**
 * Writes only the AI notes and leaves the other texts alone. Empty AI notes are refused, so this
 * can't clear the file.
 */
export function updateAiNotesFile(noteDir: string | null, aiNotes: string | null): SaveResult {
  if (!noteDir || !aiNotes) return { success: false, error: 'Missing noteDir or aiNotes' };
  if (!existsSync(noteDir)) return { success: false, error: 'Note directory does not exist' };
  try {
    writeNoteTexts(noteDir, { aiNotes });
    return { success: true, folderPath: noteDir };
  } catch (error) {
    return failed(error);
  }
}

/** Returns the note's folder, in which AI-generated notes can be saved. A note without a folder is saved first. */
export function resolveNoteDirForAiSave({
  currentNoteDir,
  transcript = '',
  notes = '',
  documentsPath,
}: {
  currentNoteDir?: string | null;
  transcript?: string;
  notes?: string;
  documentsPath: string;
}): SaveResult | { success: false; folderPath: null; error: string } {
  if (currentNoteDir && existsSync(currentNoteDir)) return { success: true, folderPath: currentNoteDir };
  if (!transcript.trim() && !notes.trim()) return { success: false, folderPath: null, error: 'Nothing to save' };
  return saveZozuriNotes({ transcript, notes, documentsPath });
}

/**
 * On success, the old path may no longer exist, so callers must continue with `newPath`. On
 * failure, it is the path that was given.
 */
export function renameFolderToAiTitle(
  folder: string | null,
  title: string | null,
): { success: boolean; newPath: string | null } {
  const name = sanitizeFolderName(title);
  if (!folder || !name || !existsSync(folder)) return { success: false, newPath: folder };
  // Must come before `freePath`, which would find the folder itself and turn "Plan" into "Plan_2".
  if (name === basename(folder)) return { success: true, newPath: folder };
  try {
    const newPath = freePath(dirname(folder), name);
    renameSync(folder, newPath);
    say(`folder renamed: ${basename(folder)} -> ${basename(newPath)}`);
    return { success: true, newPath };
  } catch (error) {
    console.error(`[zozuri][save] renameFolderToAiTitle error: ${messageOf(error)}`);
    return { success: false, newPath: folder };
  }
}
