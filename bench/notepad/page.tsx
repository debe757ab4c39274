import { HOUR_MS } from '../../common/durations';
import '@mantine/core/styles.layer.css';
import '../../renderer/app/page.css';
import '../../renderer/app/lateBoundBundles';
import { flushSync } from 'react-dom';
import { createRoot } from 'react-dom/client';
import { Provider } from 'react-redux';
import {
  configLoaded,
  meetingDeselected,
  meetingSelected,
  meetingsLoaded,
} from '../../renderer/aiNotepad/aiNotepadSlice';
import { createNoteQuill } from '../../renderer/aiNotepad/editor/createNoteQuill';
import { readAhead } from '../../renderer/aiNotepad/opening/readAhead';
import { NotepadPanel } from '../../renderer/aiNotepad/panel/NotepadPanel';
import { aNote } from '../../renderer/aiNotepad/testRecords';
import { authSliceActions } from '../../renderer/auth/authSlice';
import { fileLogger } from '../../renderer/foundation/log/fileLogger';
import { logFile } from '../../renderer/foundation/log/logFile';
import { AppNav } from '../../renderer/foundation/session/AppNav';
import { store } from '../../renderer/foundation/store/store';
import { ToolkitProvider } from '../../renderer/foundation/theme/ToolkitProvider';
import { type Comparison, compare, medianOf } from '../compare';

const NOTES = 5000;
const FEW_NOTES = 50;
const LETTERS = 9;
const LETTER_EVERY_MS = 25;
const PARAGRAPHS_PER_PAGE = 8;

const paragraph = `<p>${'The release went out on time, and <strong>nobody</strong> has complained so far. '.repeat(5)}</p>`;
const page = `<h2>Where we stand</h2>${paragraph.repeat(PARAGRAPHS_PER_PAGE)}<ul><li>Prices</li><li>Poles</li></ul>`;
const textOf = (pages: number) => `<h1>A note</h1>${page.repeat(pages)}`;
const LONG_NOTE = 1;
const OTHER_NOTE = 2;

/** HTML of the note that was opened last. */
let shownNote = '';

const wait = (time: number) => new Promise((resolve) => setTimeout(resolve, time));

/** Resolves after the next frame was painted. */
const painted = () =>
  new Promise<void>((resolve) => {
    // With the default priority, `resolve` would run after the client's postponed tasks, and their time would be
    // measured too.
    requestAnimationFrame(() => void scheduler.postTask(resolve, { priority: 'user-blocking' }));
  });

async function time(work: () => void): Promise<number> {
  const start = performance.now();
  work();
  await painted();
  return performance.now() - start;
}

const client = document.body.appendChild(document.createElement('div'));
const plain = document.body.appendChild(document.createElement('div'));
client.style.cssText = 'height: 100vh';
plain.style.cssText = 'width: 700px; height: 100vh; overflow: auto';

function showNotepad(): () => void {
  client.style.display = 'flex';
  const root = createRoot(client);
  const view = (
    <Provider store={store}>
      <ToolkitProvider>
        <div className="home-page" style={{ display: 'flex', flex: 1, minWidth: 0 }}>
          <NotepadPanel />
        </div>
      </ToolkitProvider>
    </Provider>
  );
  flushSync(() => root.render(view));
  return () => {
    root.unmount();
    // Hides the client, so that plain HTML or an editor can be painted in its place, for comparison.
    client.style.display = 'none';
  };
}

let person = 0;

/**
 * Fills the store with notes, each time for another user. Otherwise, the client would restore text that was typed in an
 * earlier run.
 */
function holdNotes(count: number, pages: number): void {
  person += 1;
  store.dispatch({ type: 'navigation/resetStates' });
  store.dispatch(authSliceActions.setCredentials({ sessionId: 'token', currentUserId: person, isLoggedIn: true }));
  store.dispatch(configLoaded({}));
  const meetings = Array.from({ length: count }, (_, index) =>
    aNote(index + 1, {
      can_edit: true,
      has_ai_lifecycle: false,
      notes_html: index < OTHER_NOTE ? textOf(pages) : '<p>A thought</p>',
      updated_at: new Date(Date.UTC(2026, 0, 1) - index * HOUR_MS).toISOString(),
    }),
  );
  store.dispatch(meetingsLoaded({ meetings, page: 1, hasMore: false, scope: {} }));
}

const editorIn = (element: Element) => element.querySelector<HTMLElement>('.ql-editor');

async function openNote(pages: number): Promise<number> {
  holdNotes(FEW_NOTES, pages);
  const close = showNotepad();
  store.dispatch(meetingSelected({ meetingId: OTHER_NOTE }));
  // Preloads the note, as the client does when the user moves the mouse over a note.
  store.dispatch(readAhead([LONG_NOTE]));
  await wait(300);
  const taken = await time(() => flushSync(() => store.dispatch(meetingSelected({ meetingId: LONG_NOTE }))));
  if (!editorIn(client)?.textContent?.includes('nobody')) throw new Error('The note does not show.');
  await wait(300);
  shownNote = client.querySelector('[data-testid="notepad-note"]')?.outerHTML ?? '';
  close();
  return taken;
}

/** Measures how long the browser needs to show the last opened note as plain HTML, for comparison. */
async function showReadyNote(): Promise<number> {
  const taken = await time(() => {
    plain.innerHTML = shownNote;
  });
  plain.replaceChildren();
  return taken;
}

async function typeInto(field: HTMLElement): Promise<number> {
  field.focus();
  const start = field.querySelector('p')?.firstChild;
  if (start) getSelection()?.collapse(start, 4);
  const times: number[] = [];
  for (let letter = 0; letter < LETTERS; letter += 1) {
    times.push(await time(() => document.execCommand('insertText', false, 'e')));
    await wait(LETTER_EVERY_MS);
  }
  return medianOf(times);
}

async function typeInNote(pages: number): Promise<number> {
  holdNotes(FEW_NOTES, pages);
  const close = showNotepad();
  store.dispatch(meetingSelected({ meetingId: LONG_NOTE }));
  await wait(500);
  const taken = await typeInto(editorIn(client) as HTMLElement);
  store.dispatch(meetingDeselected());
  close();
  return taken;
}

async function typeInBareEditor(pages: number): Promise<number> {
  const editor = createNoteQuill(plain.appendChild(document.createElement('div')));
  editor.clipboard.dangerouslyPasteHTML(textOf(pages));
  editor.enable();
  await wait(500);
  const taken = await typeInto(editorIn(plain) as HTMLElement);
  plain.replaceChildren();
  return taken;
}

/**
 * Creates garbage, so that the JavaScript engine moves the notes to its memory for old objects, as in a client that has
 * been running for hours.
 */
function growOld(): void {
  for (let round = 0; round < 100; round += 1) Array.from({ length: 10_000 }, () => ({}));
}

async function showList(count: number): Promise<number> {
  holdNotes(count, 1);
  growOld();
  await wait(300);
  let close = () => {};
  const taken = await time(() => {
    close = showNotepad();
  });
  close();
  return taken;
}

const openAndType: Comparison[] = [
  {
    name: 'open a note of 5 pages',
    unit: 'ms',
    floorName: 'as ready HTML',
    measure: () => openNote(5),
    measureFloor: showReadyNote,
  },
  {
    name: 'key to painted letter, in a note of 50 pages',
    unit: 'ms',
    floorName: 'the editor alone',
    measure: () => typeInNote(50),
    measureFloor: () => typeInBareEditor(50),
  },
];

/**
 * The notes list is measured in twice as many rounds as the other tasks, because the difference between many and few
 * notes is small.
 */
const LIST_ROUNDS = 2;

const listing: Comparison[] = [
  {
    name: `notes list, ${NOTES.toLocaleString('en')} notes`,
    unit: 'ms',
    floorName: `${FEW_NOTES} notes`,
    measure: () => showList(NOTES),
    measureFloor: () => showList(FEW_NOTES),
  },
];

declare global {
  var measureNotepad: (rounds: number) => Promise<string[]>;
}

logFile?.init();
fileLogger.transports.console.level = 'error';
AppNav.Set('domain', location.host);
AppNav.Set('useAiNotepad', 'true');
globalThis.measureNotepad = async (rounds) => [
  ...(await compare(openAndType, rounds)),
  ...(await compare(listing, LIST_ROUNDS * rounds)),
];
