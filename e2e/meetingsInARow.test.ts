import { mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { expect, it } from 'vitest';
import { companies } from '../tenant/seed';
import { newSoundCard, say, startCall } from './call';
import { clickRow } from './clickRow';
import { newInstallation, sidePageOf, startClient } from './client';
import { signIn } from './signIn';
import { newTenant } from './tenant';

const [acme] = companies as [(typeof companies)[0]];
const withNotepad = { ...acme, apps: { ...acme.apps, ai_notepad: true }, notebooks: [], notes: [], events: [] };

/** Milliseconds for which the user is muted in a call. The client must not take this for the end of the call. */
const MUTED_MS = 15_000;
const TALK_MS = 25_000;
const LATE_SECONDS = 6;
/** One word from each meeting, to recognize its transcript. */
const words = ['budget', 'company', 'country', 'football', 'hospital'];

/** Returns environment variables that delay each line of the transcript by `LATE_SECONDS`. */
function lateTranscriber(): Record<string, string> {
  const folder = mkdtempSync(join(tmpdir(), 'late-'));
  writeFileSync(
    join(folder, 'sitecustomize.py'),
    `import builtins, os, queue, threading, time
if "whisper-sidecar" in open("/proc/self/cmdline").read():
    lines, leave = queue.Queue(), os._exit
    def pump():
        while True:
            due, line = lines.get()
            time.sleep(max(due - time.time(), 0))
            try:
                os.write(1, line.encode() + b"\\n")
            except OSError:
                leave(0)
            lines.task_done()
    threading.Thread(target=pump, daemon=True).start()
    builtins.print = lambda line, **_: lines.put((time.time() + ("segment" in line) * ${LATE_SECONDS}, line))
    os._exit = lambda code: (lines.join(), leave(code))
`,
  );
  return { PYTHONPATH: folder };
}

it('when several meetings are recorded one after another, each note gets only its own transcript', async () => {
  const tenant = await newTenant([withNotepad]);
  const card = await newSoundCard();
  const client = await startClient(tenant, newInstallation(), { ...card, ...lateTranscriber() });
  const { page } = client;
  await signIn(page, tenant);
  const stop = page.getByRole('button', { name: 'Stop and write notes' });
  const question = page.getByText('Call ended — stop and write notes?');
  const takeNotes = async () => {
    const toast = await sidePageOf(client, 'zozuriToast');
    await toast.getByText('Take notes on this meeting?').click();
    await stop.waitFor();
  };
  const record = async () => {
    await page.getByRole('button', { name: 'Capture & import' }).click();
    await page.getByRole('menuitem', { name: 'Record meeting' }).click();
    await stop.waitFor();
  };
  const transcript = page.getByTestId('notepad-transcript');

  const first = await startCall(card, 'We have to decide about the budget for the new office.');
  await takeNotes();
  await page.getByRole('button', { name: 'Transcript' }).click();
  await expect.poll(() => transcript.innerText()).toMatch(/budget/);
  await stop.click();
  await first.hangUp();

  await record();
  const since = Date.now();
  while (Date.now() - since < TALK_MS) await say(card, 'The children are playing football in the park.');
  expect(await question.count()).toBe(0);
  await stop.click();

  const second = await startCall(card, 'This question is very important for the future of the country.');
  await takeNotes();
  await second.mute();
  await page.waitForTimeout(MUTED_MS);
  // On a busy machine, the client may ask too early whether the call has ended. The question must disappear when the
  // other person's words arrive.
  await expect.poll(() => question.count()).toBe(0);
  await stop.click();
  await second.hangUp();

  await record();
  await say(card, 'Good morning everybody. The doctor said that the hospital is closed on Sunday.');
  await stop.click();
  await record();
  await say(card, 'Good morning everybody. We have to write a letter to the president of the company.');
  await stop.click();

  const rows = page.locator('[data-note-row]');
  // Waits until the last meeting's note is saved, because the client then opens it in place of any other note.
  await stop.waitFor({ state: 'detached' });
  await expect.poll(async () => (await rows.allInnerTexts()).join()).not.toMatch(/New meeting|Untitled note/);
  expect(await rows.count()).toBe(words.length);
  const heard: string[][] = [];
  for (const row of await rows.all()) {
    await clickRow(row);
    const find = async () => (await transcript.innerText()).match(new RegExp(words.join('|'), 'g')) ?? [];
    await expect.poll(find).not.toEqual([]);
    heard.push(await find());
  }
  expect(heard.map((found) => [...new Set(found)].join(' ')).sort()).toEqual(words);
  // "hospital" and "company" were spoken only once, so each of these words must appear exactly once.
  expect(heard.flat().filter((word) => word === 'hospital' || word === 'company')).toHaveLength(2);
}, 300_000);
