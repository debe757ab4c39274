/*
 * Compares three tasks of the real desktop client with ffmpeg doing similar work: opening a
 * screenshot in the editor, exporting a trimmed video and recording the screen. Every test starts
 * and signs in a client of its own. The first two measure elapsed time and repeat it through
 * `compare`. The third reads processor time from `/proc` for the client and its child processes,
 * and takes one sample per program.
 */
import { type ChildProcess, execFileSync, spawn } from 'node:child_process';
import { mkdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import { it, onTestFinished } from 'vitest';
import { descendantsOf } from '../desktop/windows/chromium/descendantsOf';
import { type Client, sidePageOf, startClient } from '../e2e/client';
import { signIn } from '../e2e/signIn';
import { newTenant } from '../e2e/tenant';
import { compare, formatMeasurement } from './compare';

/**
 * The area that ffmpeg grabs. It has to fit on the client's display, since `x11grab` refuses a
 * larger one.
 */
const SIZE = '1440x900';
const RECORDED_MS = 10_000;
/**
 * The part of the video to export, in seconds. It doesn't start at a key frame, so the client has to re-encode some
 * frames.
 */
const minute = { start: 3.3, end: 63.3 };

async function startSignedIn(): Promise<Client> {
  const tenant = await newTenant();
  const client = await startClient(tenant);
  await signIn(client.page, tenant);
  await client.page.getByRole('button', { name: 'Recorder' }).waitFor();
  // Waits for the client's background work after the sign-in, because this work would slow down the measured task.
  await client.page.waitForTimeout(6000);
  return client;
}

/**
 * Presses the shortcut on the client's display and waits until the editor shows a canvas. The time
 * includes running `xdotool` itself.
 */
async function timeShortcut(client: Client): Promise<number> {
  const start = performance.now();
  execFileSync('xdotool', ['key', 'ctrl+shift+l'], { env: { ...process.env, DISPLAY: client.display } });
  const editor = await sidePageOf(client, 'clips-editor/');
  await editor.locator('canvas').first().waitFor();
  const time = performance.now() - start;
  // The editor has to be gone before the next round, which would otherwise find this page instead
  // of a new one. Skipping the `beforeunload` handlers keeps a question to the user from blocking
  // the closing.
  await editor.close({ runBeforeUnload: false });
  await client.page.waitForTimeout(500);
  return time;
}

/**
 * These are the options up to the input. Callers add the output, and `-y` lets each round
 * overwrite the file of the one before.
 */
const grab = (client: Client) => ['-v', 'error', '-y', '-f', 'x11grab', '-video_size', SIZE, '-i', client.display];

/**
 * For synchronous work only: a returned promise would not be awaited.
 */
function timeOf(work: () => unknown): number {
  const start = performance.now();
  work();
  return performance.now() - start;
}

it('measures how long a screenshot takes to open in the editor', async () => {
  const client = await startSignedIn();
  const still = join(client.folder, 'still.png');
  const comparison = {
    name: 'shortcut to picture in the editor',
    unit: 'ms',
    floorName: 'a still by ffmpeg',
    measure: () => timeShortcut(client),
    measureFloor: () => timeOf(() => execFileSync('ffmpeg', [...grab(client), '-frames:v', '1', still])),
  };
  for (const line of await compare([comparison], 5)) console.log(line);
});

it('measures how long exporting a video takes', async () => {
  const client = await startSignedIn();
  // The client's page can open captures, but other files only if the user has chosen them. So the video is created in
  // the folder for captures.
  const captures = join(client.folder, 'Pictures/Dadizi');
  mkdirSync(captures, { recursive: true });
  const path = join(captures, 'film.webm');
  // Used for the source film and for ffmpeg's export, so both are encoded with the same settings.
  const codec = ['-c:v', 'libvpx-vp9', '-deadline', 'realtime', '-cpu-used', '8', '-row-mt', '1', '-b:v', '2M'];
  const sources = ['-f', 'lavfi', '-i', 'testsrc2=s=1280x720:r=30:d=70', '-f', 'lavfi', '-i', 'sine=d=70'];
  // The film lasts 70 seconds, so the exported part ends before it does. `-g 120` allows up to 120
  // frames, or 4 seconds, between two key frames.
  execFileSync('ffmpeg', ['-v', 'error', ...sources, ...codec, '-g', '120', '-c:a', 'libopus', path]);
  await client.page.evaluate((given) => window.KV_API?.screencapture.openVideoEditor(given), {
    path,
    filenameTemplate: 'Film',
    mode: 'trim' as const,
  });
  const editor = await sidePageOf(client, 'clips-editor/');
  await editor.waitForFunction(() => window.clipsEditor);
  const request = { sourcePath: path, filenameTemplate: 'Film', segments: [minute] };
  // `-t` takes a duration and not an end: 63.3 - 3.3 gives 60 seconds.
  const cut = ['-ss', String(minute.start), '-i', path, '-t', String(minute.end - minute.start)];
  const comparison = {
    name: 'export of one minute, trimmed',
    unit: 'ms',
    floorName: 'by ffmpeg',
    measure: async () => {
      const start = performance.now();
      const { savedPath } = (await editor.evaluate((given) => window.clipsEditor?.trimVideo(given), request)) ?? {};
      // Also reached if the editor's functions are missing, because the result is then an empty
      // object. A failed export would otherwise count as a very fast one.
      if (!savedPath) throw new Error('The film was not cut.');
      return performance.now() - start;
    },
    measureFloor: () =>
      timeOf(() =>
        execFileSync('ffmpeg', [
          '-v',
          'error',
          '-y',
          ...cut,
          ...codec,
          '-c:a',
          'copy',
          join(client.folder, 'cut.webm'),
        ]),
      ),
  };
  for (const line of await compare([comparison], 2)) console.log(line);
});

/** Returns the processor time in seconds that a program and its child processes have used. */
function processorTime(program: ChildProcess): number {
  const id = program.pid as number;
  const ticks = [id, ...descendantsOf(id)].map((each) => {
    // The program's name stands in parentheses and can contain spaces, so the line is split after
    // it. The rest begins with the third field of the line, which makes indexes 11 and 12 the
    // fields 14 and 15: the clock ticks spent in user mode and in the kernel.
    const fields = readFileSync(`/proc/${each}/stat`, 'utf8').split(') ')[1]?.split(' ') ?? [];
    return Number(fields[11]) + Number(fields[12]);
  });
  // Linux usually reports 100 ticks per second. The list contains at least the program itself, so
  // `reduce` needs no start value.
  return ticks.reduce((sum, each) => sum + each) / 100;
}

/** Returns the percentage of one core that a program uses during the next `RECORDED_MS` milliseconds. */
async function shareOf(program: ChildProcess): Promise<number> {
  const before = processorTime(program);
  await new Promise((resolve) => setTimeout(resolve, RECORDED_MS));
  // With 2.5 seconds of processor time in 10 seconds, this gives 25. Programs that keep several
  // cores busy can exceed 100.
  return ((processorTime(program) - before) * 100_000) / RECORDED_MS;
}

it('measures how much processor time a screen recording needs', async () => {
  const client = await startSignedIn();
  const { page, display, program } = client;
  const env = { ...process.env, DISPLAY: display };
  const source = ['-f', 'lavfi', '-i', 'testsrc2=s=900x600:r=30'];
  // Plays a moving picture, so that the screen keeps changing. At 900x600 from position 500, 250,
  // it lies within the grabbed area.
  const busyScreen = spawn('ffplay', ['-v', 'error', '-nostats', '-left', '500', '-top', '250', ...source], { env });
  onTestFinished(() => void busyScreen.kill());
  const codec = ['-c:v', 'libvpx-vp9', '-deadline', 'realtime', '-cpu-used', '8'];
  // The `null` format encodes the frames but writes no file.
  const recorder = spawn('ffmpeg', [...grab(client), ...codec, '-f', 'null', '-'], { env });
  const byFfmpeg = await shareOf(recorder);
  // Stopped before the client is measured, so that the two recordings don't compete for the
  // processor.
  recorder.kill();
  // Measured while the picture plays, so that the subtraction below leaves just what the recording
  // adds.
  const idle = await shareOf(program);

  await page.getByRole('button', { name: 'Recorder' }).click();
  await page.getByRole('button', { name: 'Record', exact: true }).click();
  await (await sidePageOf(client, 'capture-dialog/')).getByRole('button', { name: 'Next' }).click();
  await (await sidePageOf(client, 'Start capturing')).getByRole('button', { name: 'Start capturing' }).click();
  // Keeps the work of starting the recording out of the measurement.
  await page.waitForTimeout(3000);
  const recording = await shareOf(program);
  const name = 'recording a busy screen';
  // If the client uses 4% when idle and 64% while recording, the sample is 60.
  const [samples, floorSamples] = [[recording - idle], [byFfmpeg]];
  console.log(formatMeasurement({ name, unit: '% of a core', floorName: 'ffmpeg', samples, floorSamples }));
});
