import { existsSync } from 'node:fs';
import { messageOf } from '../../../../common/messageOf';
import { makeNoteFolder, type NoteTexts, noteRootIn, readNoteEvent, writeNoteEvent, writeNoteTexts } from './noteFiles';
import { getNoteFolderName } from './noteFolderName';

type SaveResult = { success: true; folderPath: string } | { success: false; error: string };

interface NoteToSave extends Partial<NoteTexts> {
  documentsPath: string;
  existingNoteDir?: string | null;
  eventTitle?: unknown;
}

const say = (text: string) => console.log(`[zozuri][save] ${text}`);
const failed = (error: unknown): SaveResult => ({ success: false, error: messageOf(error) || 'Unknown error' });

function folderFor({ documentsPath, existingNoteDir, transcript, notes, aiNotes }: NoteToSave): string {
  if (existingNoteDir && existsSync(existingNoteDir)) {
    say(`using existing folder: ${existingNoteDir}`);
    return existingNoteDir;
  }
  const folder = makeNoteFolder(noteRootIn(documentsPath), getNoteFolderName(aiNotes, notes, transcript));
  say(`created note folder: ${folder}`);
  return folder;
}

/** Writes a note down as a folder of plain text files in the person's documents. */
export function saveZozuriNotes(note: NoteToSave): SaveResult {
  const { transcript = '', notes = '', aiNotes = '', eventTitle } = note;
  if (![transcript, notes, aiNotes].some((text) => text.trim())) {
    say('skipped — nothing to save');
    return { success: false, error: 'Nothing to save' };
  }
  try {
    const folderPath = folderFor(note);
    writeNoteTexts(folderPath, { transcript, notes, aiNotes });
    say(`wrote 3 files to: ${folderPath} | transcript: ${transcript.length} chars | notes: ${notes.length} chars`);
    if (typeof eventTitle === 'string' && eventTitle.trim()) {
      writeNoteEvent(folderPath, { ...readNoteEvent(folderPath), eventTitle: eventTitle.trim() });
    }
    return { success: true, folderPath };
  } catch (error) {
    console.error(`[zozuri][save] ERROR writing files: ${messageOf(error)} | dir: ${note.existingNoteDir ?? '(new)'}`);
    return failed(error);
  }
}
