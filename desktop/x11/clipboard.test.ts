/*
 * Exercises the clipboard against a test X server, with the `xclip` program playing the other
 * application. One test writes through the app and reads the result back in a separate process.
 * The other lets `xclip` own the selection and reads it through the app. Both share one display.
 */
import { execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { ClipboardItem, clipboard } from './clipboard';
import { describeWithDisplay, eventually, startTestDisplay } from './testDisplay';

const run = promisify(execFile);

describeWithDisplay('the clipboard', () => {
  // Each repeat is 12 bytes of UTF-8, so this is 720,000 bytes. It mixes characters of one, two
  // and four bytes, so text that is cut or joined wrongly no longer matches.
  const long = 'schön 👍 '.repeat(60_000);
  const image = Buffer.from([137, 80, 78, 71, 0, 255]);
  let display: Awaited<ReturnType<typeof startTestDisplay>>;

  beforeAll(async () => {
    display = await startTestDisplay();
  });
  afterAll(() => display?.stop());

  const paste = async (type: string) =>
    (await run('xclip', ['-selection', 'clipboard', '-o', '-t', type], { maxBuffer: 1e8, encoding: 'buffer' })).stdout;

  const readAs = async (type: string) => {
    const [item] = await clipboard.read();
    // `getType` throws for a type that isn't offered, so the list is checked first and a missing
    // type becomes null.
    const blob = item?.types.includes(type) ? await item.getType(type) : null;
    return blob instanceof Blob ? blob.text() : null;
  };

  /** Copies data in another program. Resolves when the data is on the clipboard. */
  function copy(type: string, data: string): Promise<unknown> {
    // `xclip` stays in the background to serve the data, so nothing waits for it to exit.
    const tool = spawn('xclip', ['-selection', 'clipboard', '-t', type], { stdio: ['pipe', 'ignore', 'ignore'] });
    tool.stdin.end(data);
    return eventually(async () => expect((await readAs(type)) === data).toBe(true));
  }

  it('other programs can paste long texts, HTML and images that the app has copied', async () => {
    const contents = { 'text/plain': long, 'text/html': '<b>ö</b>', 'image/png': new Blob([image]) };
    await clipboard.write([new ClipboardItem(contents)]);
    // Comparing to a boolean keeps a failure from printing the whole text.
    expect((await paste('UTF8_STRING')).toString() === long).toBe(true);
    expect((await paste('text/html')).toString()).toBe('<meta charset="utf-8"><b>ö</b>');
    expect(await paste('image/png')).toEqual(image);
    expect(await readAs('text/html')).toBe('<b>ö</b>');
  });

  it('the app can paste what other programs have copied', async () => {
    await copy('text/plain', `theirs: ${long}`);
    expect((await clipboard.readText()) === `theirs: ${long}`).toBe(true);
    expect(await readAs('text/html')).toBeNull();
    await copy('text/uri-list', 'file:///tmp/a%20b.txt\r\n');
    expect([await clipboard.has('text/uri-list'), await clipboard.readText()]).toEqual([true, '']);
    clipboard.clear();
    expect(await clipboard.read()).toEqual([]);
    await expect(paste('UTF8_STRING')).rejects.toThrow();
  });
}, ['xclip']);
