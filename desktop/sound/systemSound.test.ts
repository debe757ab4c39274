/*
 * Tests that a page which records the system sound keeps hearing whatever output is the default.
 * The sound server and the display are started for this test alone, and `pacat` plays tones of
 * known pitch into named outputs. The page measures the pitch it receives, so a number such as 5
 * or 15 tells which output is being recorded.
 */
import { execFileSync, spawn } from 'node:child_process';
import { mkdtempSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterAll, beforeAll, expect, it, vi } from 'vitest';
import { startVirtualSound } from '../../scripts/virtualSound.mjs';
import { app } from '../app/app';
import { windowLifecycle } from '../lifecycle';
import { BrowserWindow } from '../windows/BrowserWindow';
import { fixture, inPage } from '../windows/fixtures/testWindows';
import { describeWithDisplay, eventually, startTestDisplay } from '../x11/testDisplay';
import '../windows/sourceStreams';

const pactl = (...args: string[]) => execFileSync('pactl', args, { encoding: 'utf8' }).trim();

/** Plays a tone on this audio output. Returns a function that stops the tone. */
function play(output: string, hertz: number): () => void {
  const rate = 8000;
  const second = Buffer.alloc(rate * 2);
  // One second is 8000 samples of two bytes. A whole number of hertz completes whole waves in it,
  // 500 waves of 16 samples for 500 Hz, so the buffer can be repeated without a click at the seam.
  for (let at = 0; at < rate; at++) {
    second.writeInt16LE(Math.round(12_000 * Math.sin((2 * Math.PI * hertz * at) / rate)), at * 2);
  }
  const player = spawn('pacat', ['-d', output, `--rate=${rate}`, '--channels=1', '--format=s16le'], { stdio: 'pipe' });
  // Each write starts the next one when it has finished, so `pacat` sets the pace. An error ends
  // the chain.
  const write = () => void player.stdin.write(second, (error) => error ?? write());
  // Killing the player can break its pipe. Without a listener, that error would be thrown as
  // uncaught.
  player.stdin.on('error', () => {});
  write();
  return () => void player.kill();
}

describeWithDisplay('the system sound', () => {
  let display: Awaited<ReturnType<typeof startTestDisplay>>;
  let sound: Awaited<ReturnType<typeof startVirtualSound>>;
  beforeAll(async () => {
    display = await startTestDisplay();
    sound = await startVirtualSound();
    // `pactl`, `pacat` and the browser inherit this variable, so it must be set before any of them
    // starts.
    vi.stubEnv('PULSE_SERVER', sound.env.PULSE_SERVER);
    app.setPath('userData', mkdtempSync(join(tmpdir(), 'windows-')));
    app.on('window-all-closed', () => {});
  });
  afterAll(async () => {
    await windowLifecycle()?.endProcesses();
    sound.stop();
    await display.stop();
    vi.unstubAllEnvs();
  });

  it('a page can record the system sound, even after the user has switched to headphones', async () => {
    const window = new BrowserWindow({ show: false, webPreferences: { preload: fixture('bridge.cjs') } });
    await window.loadFile(fixture('page.html'));
    window.webContents.session.setDisplayMediaRequestHandler((_request, grant) => grant({ audio: 'loopback' }));
    const stop = play('loudspeaker', 500);
    // With no smoothing, a reading holds nothing of an earlier tone. The graph ends in a stream,
    // not in the speakers, so the recording isn't played back into itself.
    await inPage(
      window,
      `(async () => {
        self.changes = 0;
        navigator.mediaDevices.addEventListener('devicechange', () => (changes += 1));
        self.stream = await navigator.mediaDevices.getDisplayMedia({ video: true, audio: true });
        const context = new AudioContext();
        self.analyser = new AnalyserNode(context, { fftSize: 4096, smoothingTimeConstant: 0 });
        context.createMediaStreamSource(stream).connect(analyser).connect(context.createMediaStreamDestination());
      })()`,
    );
    /** Returns the frequency of the loudest tone that the page receives, in hundreds of hertz. 0 for silence. */
    const heard = () =>
      inPage(
        window,
        `(() => {
          const levels = new Float32Array(analyser.frequencyBinCount);
          analyser.getFloatFrequencyData(levels);
          const loudest = levels.indexOf(Math.max(...levels));
          return levels[loudest] < -60 ? 0 : Math.round((loudest * analyser.context.sampleRate) / analyser.fftSize / 100);
        })()`,
      );
    // At a sample rate of 48,000, for example, 500 Hz is loudest in bin 43: 43 × 48,000 / 4096 is
    // about 504, which gives 5.
    await eventually(async () => expect(await heard()).toBe(5));
    const labels = `navigator.mediaDevices.enumerateDevices().then((list) => [changes, list.map(({ label }) => label).join()])`;
    const [changes, listed] = (await inPage(window, labels)) as [number, string];
    expect([changes, listed.includes('Microphone'), listed.includes('system')]).toEqual([0, true, false]);
    pactl('load-module', 'module-null-sink', 'sink_name=headphones');
    const stopOther = play('headphones', 1500);
    pactl('set-default-sink', 'headphones');
    // The first tone still plays on the loudspeaker, so a recording that had stayed there would
    // keep giving 5.
    await eventually(async () => expect(await heard()).toBe(15));
    stop();
    stopOther();
    await eventually(async () => expect(await heard()).toBe(0));
    // Silence alone could also mean that the track had ended.
    expect(await inPage(window, 'stream.getAudioTracks().map((track) => track.readyState).join()')).toBe('live');
  });
});
