/*
 * Tests notes through the messages that pages send: a fake Electron delivers them to a real
 * manager, which writes to a temporary documents folder. The assertions then read the files, or
 * the replies that the fake sender collects in `told`. Each test starts with a new folder, an
 * empty `told` and a new manager, which is stopped afterwards.
 */
import { existsSync, mkdirSync, mkdtempSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { zozuriChannels as channels } from '../../../../common/zozuri/zozuriChannels';
import { app, BrowserWindow, ipcMain, resetFakeElectron, shell } from '../../../../main/testing/fakeElectron';
import { createCallSignalAgentManager } from '../agent/agentManager';
import { getNoteFolderName, sanitizeFolderName } from './noteFolderName';
import { renameFolderToAiTitle, resolveNoteDirForAiSave, saveZozuriNotes } from './saveZozuriNotes';
import { buildSnippetHtml, searchZozuriNotes } from './searchZozuriNotes';

// Vitest moves this call above the imports, so the modules under test get the fake as well.
vi.mock('electron', () => import('../../../../main/testing/fakeElectron'));

const quiet = { debug() {}, info() {}, warn() {}, error() {} };
let documents: string;
let root: string;
let manager: ReturnType<typeof createCallSignalAgentManager>;
let told: unknown[][];

const text = (folder: string, file: string) => readFileSync(join(root, folder, file), 'utf8');
const sender = { isDestroyed: () => false, send: (...message: unknown[]) => told.push(message) };
/**
 * Handlers run during this call up to their first await, so tests can check synchronous results on
 * the next line.
 */
const ask = (channel: string, payload?: object) => ipcMain.emit(channel, { sender }, payload);
const say = (words: string, source: 'mic' | 'system' = 'mic', isFinal = true) =>
  manager.handleTranscript({ text: words, source, isFinal });
/**
 * Clears `told` first, so that the list is its first message. Names are sorted because folders
 * made in quick succession may have equal times.
 */
function folders(): string[] {
  told = [];
  ask(channels.getFolders);
  const [[, list] = []] = told;
  return (list as Array<{ name: string }>).map(({ name }) => name).toSorted();
}

beforeEach(() => {
  resetFakeElectron();
  for (const level of ['log', 'error'] as const) vi.spyOn(console, level).mockReturnValue();
  documents = mkdtempSync(join(tmpdir(), 'documents-'));
  root = join(documents, 'zozuri');
  // Redirects the documents path, so that notes end up in the temporary folder.
  vi.spyOn(app, 'getPath').mockReturnValue(documents);
  told = [];
  manager = createCallSignalAgentManager({ log: quiet, callEndFinalizeEnabled: false });
});
afterEach(() => {
  manager.stop();
  vi.restoreAllMocks();
});

// In the third case, the cut at 80 characters leaves 79 letters and a space, which the last trim
// removes. In the fourth, the first line is blank, and the second line isn't used instead.
test.each([
  ['## Weekly sync: Q3/Q4?\nmore', 'Weekly sync_ Q3_Q4_'],
  ['[L] Me: Good morning', 'Good morning'],
  [`${'x'.repeat(79)}  tail`, 'x'.repeat(79)],
  [' \nsecond line', null],
  [undefined, null],
])('derives the folder name of a note from the text %j', (line, name) => {
  expect(sanitizeFolderName(line)).toBe(name);
});

test('a new note never overwrites another one, and is always saved inside the notes folder', () => {
  const save = (aiNotes: string) => saveZozuriNotes({ aiNotes, documentsPath: documents });
  // The name ".." leads to the documents folder, which exists. The search for a free path
  // therefore goes on to ".._2", which is an ordinary name inside the root.
  expect([save('Plan'), save('Plan'), save('..'), save('  ')]).toEqual([
    { success: true, folderPath: join(root, 'Plan') },
    { success: true, folderPath: join(root, 'Plan_2') },
    { success: true, folderPath: join(root, '.._2') },
    { success: false, error: 'Nothing to save' },
  ]);
  // "Plan" and "Plan_2" are both taken by now.
  expect(renameFolderToAiTitle(join(root, '.._2'), 'Plan')).toEqual({ success: true, newPath: join(root, 'Plan_3') });
  expect(resolveNoteDirForAiSave({ currentNoteDir: join(root, 'gone'), documentsPath: documents })).toMatchObject({
    error: 'Nothing to save',
  });
  expect(getNoteFolderName('', null, '[R] Them: Hello')).toBe('Hello');
});

test('saves each transcript line at once, and adds later captures of a calendar event to the same note', () => {
  const event = { eventTitle: 'Budget: Q3', eventStart: '2026-01-05T09:00:00Z' };
  ask(channels.openEventNote, event);
  // This line isn't final, so it must not appear in the transcript.
  say('what is', 'mic', false);
  say('what is the plan');
  say('we wait', 'system');
  expect(text('Budget_ Q3', 'transcript.txt')).toBe('[L] what is the plan\n[R] we wait');
  // Whatever the user opens during a capture, new lines still belong to the capture's note.
  ask(channels.openCleanPanel);
  ask(channels.openNoteInPanel, { folderName: 'Budget_ Q3' });
  ask(channels.panelStop);
  ask(channels.openEventNote, event);
  // The second capture has read the two earlier lines from disk, so this one becomes the third.
  say('a week later');
  expect(text('Budget_ Q3', 'transcript.txt')).toBe('[L] what is the plan\n[R] we wait\n[L] a week later');
  // No transcript is sent, so the save must fall back to the note's three lines.
  ask(channels.saveNotes, { notes: 'typed' });
  expect(told).toEqual([[channels.saveResult, { success: true, folderPath: join(root, 'Budget_ Q3') }]]);
  expect([text('Budget_ Q3', 'notes.txt'), text('Budget_ Q3', 'transcript.txt').split('\n').length]).toEqual([
    'typed',
    3,
  ]);
  ask(channels.panelStop);
  // This title differs from "Budget: Q3" but gives the same folder name, so a second folder with a
  // number is expected.
  ask(channels.openEventNote, { eventTitle: 'Budget_ Q3' });
  ask(channels.panelStop);
  ask(channels.openCleanPanel);
  // A clean panel has no folder until words arrive, and the folder is then named after them.
  say('something else');
  expect(folders()).toEqual(['Budget_ Q3', 'Budget_ Q3_2', 'something else']);
});

test('a page can open and delete the folders of notes, but no other folders', async () => {
  mkdirSync(join(documents, 'taxes'));
  mkdirSync(join(root, 'Plan', 'inner'), { recursive: true });
  writeFileSync(join(root, 'Plan', 'notes.txt'), 'typed');
  // In turn: the root itself, a folder beside it, a relative path that leaves it, a folder inside
  // a note, an empty path and no path.
  for (const folderPath of [root, join(documents, 'taxes'), '../taxes', join(root, 'Plan', 'inner'), '', null]) {
    ask(channels.trashNote, { folderPath });
    ask(channels.openNoteInPanel, { folderPath });
  }
  expect([shell.trashItem.mock.calls, BrowserWindow.all]).toEqual([[], []]);
  // Really deletes the folder, so that the list can become empty below.
  shell.trashItem.mockImplementationOnce(async (path) => rmSync(path, { recursive: true }));
  ask(channels.openNoteInPanel, { folderName: 'Plan' });
  ask(channels.panelReady);
  expect(BrowserWindow.all[0]?.webContents.sent).toEqual([
    [channels.panelLoadNote, expect.objectContaining({ notes: 'typed', folderPath: join(root, 'Plan') })],
  ]);
  ask(channels.trashNote, { folderPath: join(root, 'Plan') });
  // The handler for the trash is asynchronous, so the list is requested until the note is gone.
  await vi.waitFor(() => expect(folders()).toEqual([]));
});

test('a search highlights its matches and escapes markup in the notes', () => {
  const start = `${'a'.repeat(30)} <b>Plan</b> & `;
  // The match ends at index 38 and 100 more characters are shown: the seven of "</b> & " and 93 of
  // the letter z. They are counted before escaping.
  expect(buildSnippetHtml(start + 'z'.repeat(500), 'plan')).toBe(
    `${'a'.repeat(30)} &lt;b&gt;<mark class="zozuri-search-hit">Plan</mark>&lt;/b&gt; &amp; ${'z'.repeat(93)}...`,
  );
  // Only the word itself may be marked, not the same letters in the escaped ampersand.
  expect(buildSnippetHtml('salt & amp', 'amp')).toBe('salt &amp; <mark class="zozuri-search-hit">amp</mark>');
  saveZozuriNotes({ transcript: '[L] Me: the plan (new)', documentsPath: documents });
  // The query is trimmed, its case is ignored, and its parentheses are ordinary characters.
  expect(searchZozuriNotes(root, ' (NEW) ').results).toMatchObject([
    { title: 'Me: the plan (new)', authorLabel: 'Me' },
  ]);
  // The speaker's name isn't searched, although the title shows it. A blank query finds nothing
  // instead of everything.
  expect([searchZozuriNotes(root, 'me:'), searchZozuriNotes(root, ' ')]).toEqual([{ results: [] }, { results: [] }]);
});

test('when the user chooses another note template, it becomes the default only with the next new note', async () => {
  const menu = () => ipcMain.requests.get(channels.getTemplateMenu)?.({});
  // The unknown id must leave the settings as they are.
  ask(channels.setPendingTemplate, { templateId: 'unknown' });
  ask(channels.setPendingTemplate, { templateId: 'standup' });
  expect(menu()).toMatchObject({ defaultPromptTemplateId: 'enhanced-notes', pendingPromptTemplateId: 'standup' });
  ask(channels.openCleanPanel);
  expect(menu()).toMatchObject({ defaultPromptTemplateId: 'standup', pendingPromptTemplateId: null });
});

test('saves no notes on this computer if `localSaveEnabled` is false', () => {
  // The manager from `beforeEach` saves notes, so it has to be stopped and its request handlers
  // removed first.
  manager.stop();
  expect(ipcMain.requests.size).toBe(0);
  manager = createCallSignalAgentManager({ log: quiet, localSaveEnabled: false, panelEnabled: false });
  manager.startCapture();
  say('said');
  ask(channels.saveNotes, { notes: 'typed' });
  // The page doesn't get a save result either.
  expect([existsSync(root), readdirSync(documents), told]).toEqual([false, [], []]);
});
