import { execFile, spawn } from 'node:child_process';
import { promisify } from 'node:util';
import { afterAll, beforeAll, expect, it } from 'vitest';
import { nativeImage } from '../app/nativeImage';
import { clipboard } from './clipboard';
import { describeWithDisplay, eventually, startTestDisplay } from './testDisplay';

const run = promisify(execFile);

describeWithDisplay('the clipboard', () => {
  const long = 'schön 👍 '.repeat(60_000);
  const picture = nativeImage.createFromBitmap(Buffer.from([1, 2, 3, 255]), { width: 1, height: 1 });
  let display: Awaited<ReturnType<typeof startTestDisplay>>;

  beforeAll(async () => {
    display = await startTestDisplay();
  }, 15_000);
  afterAll(() => display?.stop());

  const paste = async (type: string) =>
    (await run('xclip', ['-selection', 'clipboard', '-o', '-t', type], { maxBuffer: 1e8, encoding: 'buffer' })).stdout;

  /** Resolves when the other program holds the clipboard. */
  function copy(type: string, data: string): Promise<unknown> {
    const tool = spawn('xclip', ['-selection', 'clipboard', '-t', type], { stdio: ['pipe', 'ignore', 'ignore'] });
    tool.stdin.end(data);
    return eventually(() => expect(clipboard.read(type) === data).toBe(true));
  }

  it('gives other programs what was copied, in each of its forms and however long', async () => {
    clipboard.write({ text: long, html: '<b>ö</b>', image: picture });
    expect((await paste('UTF8_STRING')).toString() === long).toBe(true);
    expect((await paste('text/html')).toString()).toBe('<meta charset="utf-8"><b>ö</b>');
    expect(nativeImage.createFromBuffer(await paste('image/png')).toBitmap()).toEqual(picture.toBitmap());
    expect(clipboard.readHTML()).toBe('<b>ö</b>');
  });

  it('reads at once what other programs have copied', async () => {
    await copy('UTF8_STRING', `theirs: ${long}`);
    expect(clipboard.readText() === `theirs: ${long}`).toBe(true);
    expect([clipboard.readHTML(), clipboard.readImage().isEmpty()]).toEqual(['', true]);
    await copy('text/uri-list', 'file:///tmp/a%20b.txt\r\n');
    expect(clipboard.has('text/uri-list')).toBe(true);
    expect([clipboard.readText(), clipboard.availableFormats()]).toEqual(['', ['text/uri-list']]);
    clipboard.clear();
    expect(clipboard.availableFormats()).toEqual([]);
    await expect(paste('UTF8_STRING')).rejects.toThrow();
  });
}, ['xclip']);
