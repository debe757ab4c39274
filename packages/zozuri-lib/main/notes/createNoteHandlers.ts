/*
 * Connects the messages of pages to the note folders on disk and to the running capture. A
 * request's payload is reduced to a plain record, its fields are checked, and the result goes back
 * through the main window, the panel's surface or the sender. The capture's current note is
 * shared, mutable state: transcript lines are appended to it, a save fills in its folder, and
 * moving that folder to the trash clears it. The returned functions let the capture code store
 * lines, show a note and find the note of the current event.
 */
import { app, shell } from 'electron';
import { isPlainObject } from '../../../../common/isRecord';
import { messageOf } from '../../../../common/messageOf';
import { textOrEmpty } from '../../../../common/textOrEmpty';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import type { TranscriptLine } from '../../../../common/zozuri/zozuriRecords';
import type { LocalNote, LocalNoteStore, ManagerContext } from '../agent/managerContext';
import { getCalendarEvents, showCalendarNotice } from '../calendar/getCalendarEvents';
import { createZozuriMainWindowManager } from '../windows/createZozuriMainWindowManager';
import {
  applyPendingOnCleanOpen,
  getDefaultTemplateIdForPayload,
  readZozuriSettings,
  setPendingTemplate,
  writeZozuriSettings,
} from '../zozuriSettings';
import { findEventNoteFolder, listNoteFolders } from './listNoteFolders';
import {
  eventTitleOf,
  makeNoteFolder,
  noteFolderAt,
  noteFolders,
  noteRootIn,
  readNoteTexts,
  writeNoteEvent,
  writeNoteTexts,
} from './noteFiles';
import { sanitizeFolderName } from './noteFolderName';
import { getTemplateMenuSections, isKnownTemplateId } from './noteTemplates';
import { saveZozuriNotes } from './saveZozuriNotes';
import { searchZozuriNotes } from './searchZozuriNotes';

/**
 * How long ago an event may have begun and still count as current.
 */
const EARLIEST_START_MS = 15 * 60_000;
/**
 * How far ahead an event's start may lie for it to count as current already.
 */
const LATEST_START_MS = 5 * 60_000;

/**
 * Turns a missing or malformed payload into an empty record, so that handlers can destructure it.
 * The fields stay unknown and must still be checked.
 */
const recordOf = (payload: unknown) => (isPlainObject(payload) ? payload : {});
/**
 * Creates a new object for each note, because `keepLine` changes both fields in place. A shared
 * constant would mix the lines of different notes.
 */
export const newLocalNote = (): LocalNote => ({ folder: null, lines: [] });

/** Returns the note in a folder, with its existing transcript. New lines are added to this transcript. */
function noteIn(folder: string): LocalNote {
  const { transcript } = readNoteTexts(folder);
  // Splitting an empty string would return one empty line, and the next write would then begin the
  // transcript with a blank line.
  return { folder, lines: transcript ? transcript.split('\n') : [] };
}

/** Stores meetings as folders of text files, and handles requests of the pages that list, search and open them. */
export function createNoteHandlers(context: ManagerContext): LocalNoteStore {
  const { log, options, surface, settingsPath, listen, handle } = context;
  // Only an explicit false turns saving off. An option that isn't set means that notes are saved.
  const isSaving = options.localSaveEnabled !== false;
  const documentsPath = () => app.getPath('documents');
  const root = () => noteRootIn(documentsPath());
  const mainWindow = createZozuriMainWindowManager({
    log: (...values) => log('log', ...values),
    listen,
    ...(options.mainWindowHtmlPath && { htmlPath: options.mainWindowHtmlPath }),
  });
  let isCalendarSent = false;

  /**
   * Wraps a handler for messages from pages. If the handler throws an error, the error is only logged, and not shown to
   * the user.
   */
  const attempt =
    (name: string, act: (payload: Record<string, unknown>) => unknown) =>
    async (_event: unknown, payload?: unknown) => {
      try {
        // Awaiting inside the try block also catches the rejection of an asynchronous handler.
        await act(recordOf(payload));
      } catch (error) {
        console.error(`[zozuri] ${name}: ${messageOf(error)}`);
      }
    };

  const sendFolders = () => mainWindow.sendToRenderer(channels.folders, listNoteFolders(root()));
  const defaultTemplate = () => getDefaultTemplateIdForPayload(readZozuriSettings(settingsPath()), isKnownTemplateId);

  const templatePreferences = () => ({
    defaultPromptTemplateId: defaultTemplate(),
    pendingPromptTemplateId: readZozuriSettings(settingsPath()).pendingPromptTemplateId,
  });

  // Reads the preferences from the settings file again, so call this after the file has been
  // written.
  function tellTemplates(): void {
    mainWindow.sendToRenderer(channels.templatePreferences, templatePreferences());
    surface.sendTemplatePrefsUpdated(templatePreferences());
  }

  // A note without a folder is sent as three empty texts, without a path or an event title.
  function show({ folder }: LocalNote): void {
    const texts = folder ? readNoteTexts(folder) : { transcript: '', notes: '', aiNotes: '' };
    const place = folder && { folderPath: folder, eventTitle: eventTitleOf(folder) };
    surface.sendLoadNote({ ...texts, ...place, defaultPromptTemplateId: defaultTemplate() });
  }

  function save(note: LocalNote, texts: Parameters<typeof saveZozuriNotes>[0]) {
    const result = saveZozuriNotes(texts);
    if (result.success) {
      // Remembers the folder in the shared note, so that later lines and saves go to the same
      // place.
      note.folder = result.folderPath;
      sendFolders();
    }
    return result;
  }

  // The first words create the folder, even if they aren't final yet. For example, the interim
  // text "what is" creates the folder "what is" with these words as its transcript. The final
  // "what is the plan" then replaces the transcript with "[L] what is the plan", but the folder
  // keeps its name.
  function keepLine(note: LocalNote, { text, source, isFinal }: TranscriptLine): void {
    const words = text.trim();
    if (!isSaving || !words) return;
    // Also checks the disk, because the folder can disappear during a capture. A new folder then
    // receives the earlier lines too, since they are still in `note.lines`.
    if (!note.folder || !noteFolders(root()).includes(note.folder)) {
      log('log', '[zozuri][transcript] bootstrapping note folder from first transcript');
      const result = save(note, { transcript: words, documentsPath: documentsPath() });
      if (result.success) log('log', `[zozuri][transcript] bootstrapped note folder: ${result.folderPath}`);
      else console.error(`[zozuri][transcript] FAILED to bootstrap note folder: ${result.error}`);
    }
    if (!isFinal || !note.folder) return;
    note.lines.push(`${source === 'system' ? '[R]' : '[L]'} ${words}`);
    try {
      // Writes the whole transcript each time. If a write fails, the line stays in memory and is
      // part of the next write.
      writeNoteTexts(note.folder, { transcript: note.lines.join('\n') });
    } catch (error) {
      console.error(`[zozuri] failed to write transcript.txt: ${messageOf(error)}`);
    }
    sendFolders();
    log('log', `[zozuri][transcript] flushed chunk #${note.lines.length} to disk`);
  }

  /**
   * Returns the note of a calendar event that is about to begin or has just begun. Null without such an event or note.
   */
  async function findCurrentNote(): Promise<LocalNote | null> {
    const { events } = await getCalendarEvents();
    const now = Date.now();
    // At 10:00, this accepts starts from 9:45 to 10:05. A date that can't be parsed is NaN, fails
    // both comparisons and is skipped.
    const isNow = (start: number) => start >= now - EARLIEST_START_MS && start <= now + LATEST_START_MS;
    const event = events.find(({ start }) => isNow(Date.parse(start)));
    const folder = event ? findEventNoteFolder(root(), event.title) : null;
    return folder === null ? null : noteIn(folder);
  }

  function newEventNote(eventTitle: string, eventStart: unknown): LocalNote {
    // A title without usable characters falls back to a name with the current time. If the name is
    // taken, `makeNoteFolder` adds a number.
    const folder = makeNoteFolder(root(), sanitizeFolderName(eventTitle) ?? `event_${Date.now()}`);
    writeNoteTexts(folder, { transcript: '', notes: '', aiNotes: '' });
    // Stores the exact title, by which `findEventNoteFolder` finds the note again. The folder name
    // can't serve for this, as "Budget: Q3" becomes "Budget_ Q3".
    writeNoteEvent(folder, { eventTitle, eventStart });
    sendFolders();
    return { folder, lines: [] };
  }

  listen(channels.saveNotes, ({ sender }, payload) => {
    if (!isSaving) return;
    const note = context.capture.note();
    const { transcript, notes, aiNotes, eventTitle } = recordOf(payload);
    // A blank transcript from the page is replaced by the lines collected during the capture, so
    // that saving typed notes doesn't erase them.
    const result = save(note, {
      transcript: textOrEmpty(transcript).trim() ? textOrEmpty(transcript) : note.lines.join('\n'),
      notes: textOrEmpty(notes),
      aiNotes: textOrEmpty(aiNotes),
      eventTitle,
      documentsPath: documentsPath(),
      existingNoteDir: note.folder,
    });
    log('log', `[zozuri] save-notes result: ${result.success ? result.folderPath : result.error}`);
    // The page may be gone by now, and sending to a destroyed page throws an error.
    if (!sender.isDestroyed()) sender.send(channels.saveResult, result);
  });

  listen(channels.getFolders, ({ sender }) => {
    let folders: ReturnType<typeof listNoteFolders> = [];
    try {
      folders = listNoteFolders(root());
    } catch (error) {
      console.error(`[zozuri] main-get-folders error: ${messageOf(error)}`);
    }
    // Sent after a failure too, with an empty list, so that the page gets an answer.
    sender.send(channels.folders, folders);
  });

  listen(
    channels.openNoteInPanel,
    attempt('open-note-in-panel error', ({ folderPath, folderName }) => {
      // Accepts a full path or just a folder name, which is resolved against the root. The path
      // wins if both are given.
      const folder = noteFolderAt(root(), folderPath || folderName);
      if (!folder) {
        log('log', `[zozuri] open-note-in-panel: invalid or missing folder ${folderPath || folderName}`);
        return;
      }
      const note = noteIn(folder);
      if (context.capture.openNote(note)) show(note);
    }),
  );

  listen(
    channels.openEventNote,
    attempt('open-event-note error', ({ eventTitle, eventStart }) => {
      // An empty title must stop here: `eventTitleOf` returns an empty string for notes without an
      // event, so the search would match one of those.
      if (typeof eventTitle !== 'string' || !eventTitle) return;
      // Passed on as a function, so the folder is looked up or created only when the capture calls
      // it.
      const begin = () => {
        const folder = findEventNoteFolder(root(), eventTitle);
        return folder === null ? newEventNote(eventTitle, eventStart) : noteIn(folder);
      };
      context.capture.triggerZozuriCapture({ force: true, note: begin });
    }),
  );

  listen(
    channels.openCleanPanel,
    attempt('panel-open-clean error', () => {
      const { changed, settings } = applyPendingOnCleanOpen(readZozuriSettings(settingsPath()), isKnownTemplateId);
      // Written before the capture starts, so that whatever reads the default template from then
      // on gets the new one.
      if (changed) writeZozuriSettings(settingsPath(), settings);
      context.capture.triggerZozuriCapture({ force: true, note: newLocalNote });
      if (changed) tellTemplates();
    }),
  );

  listen(
    channels.trashNote,
    attempt('trash-note failed', async ({ folderPath }) => {
      const folder = noteFolderAt(root(), folderPath);
      if (folder) {
        await shell.trashItem(folder);
        // Read after the await, since the capture may have moved on to another note in the
        // meantime.
        const note = context.capture.note();
        if (note.folder === folder) note.folder = null;
      }
      sendFolders();
    }),
  );

  listen(
    channels.setPendingTemplate,
    attempt('main-set-pending-template failed', ({ templateId }) => {
      const result = setPendingTemplate(readZozuriSettings(settingsPath()), templateId, isKnownTemplateId);
      if (!result.ok) return;
      writeZozuriSettings(settingsPath(), result.settings);
      tellTemplates();
    }),
  );

  listen(
    channels.openMainWindow,
    attempt('calendar read failed', async () => {
      mainWindow.open();
      if (isCalendarSent) return;
      // Set before the await, so that opening the window again during the read doesn't start a
      // second one.
      isCalendarSent = true;
      const result = await getCalendarEvents();
      mainWindow.sendToRenderer(channels.calendarEvents, result);
      if (result.status === 'denied') await showCalendarNotice();
    }),
  );

  handle(channels.searchNotes, (payload) => searchZozuriNotes(root(), recordOf(payload).query));
  handle(channels.getTemplateMenu, () => ({ sections: getTemplateMenuSections(), ...templatePreferences() }));

  return { keepLine, show, findCurrentNote, close: mainWindow.close };
}
