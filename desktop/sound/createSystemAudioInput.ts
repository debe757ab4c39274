import { execFile, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';
import { isRunning } from '../isRunning';

const run = promisify(execFile);
const RESPONSE_TIMEOUT_MS = 5000;
/** Milliseconds after which an audio input is removed if no page uses it. */
const UNUSED_MS = 15_000;

/**
 * Prefix of the audio input's name, before the app's process ID. After a crash, old inputs can thus be found and
 * removed when a page next requests the system sound.
 */
const PREFIX = 'system_sound_of_';

async function pactl(...args: string[]): Promise<string> {
  const env = { ...process.env, LC_ALL: 'C' };
  const { stdout } = await run('pactl', args, { timeout: RESPONSE_TIMEOUT_MS, env });
  return stdout.trim();
}

/**
 * Matches the two kinds of `pactl` events that matter here: the default output has changed, or a program has started or
 * stopped recording.
 */
const RELEVANT_EVENT = /'change' on server|'(?:new|remove)' on source-output /;

/**
 * Lists the sound server's objects of one kind, such as "modules" or "sources". Each object is an array of columns, and
 * the first column is its ID.
 */
const list = async (what: string): Promise<string[][]> =>
  (await pactl('list', 'short', what)).split('\n').map((line) => line.split('\t'));

const playedAt = async (): Promise<string> => `${await pactl('get-default-sink')}.monitor`;

async function removeLeftSources(): Promise<void> {
  for (const [module = '', , args = ''] of await list('modules')) {
    const owner = new RegExp(`source_name=${PREFIX}(\\d+)`).exec(args)?.[1];
    if (owner && !isRunning(Number(owner))) await pactl('unload-module', module).catch(() => {});
  }
}

/**
 * Creates an audio input that records everything the computer plays, because Chromium has none on Linux. The input is
 * removed when no page uses it any more. Returns its label, or null when there is no sound server.
 */
export async function createSystemAudioInput(): Promise<string | null> {
  const label = `system-sound-${randomUUID()}`;
  const name = `${PREFIX}${process.pid}_${label.slice(-12)}`;
  try {
    await removeLeftSources();
    const master = await playedAt();
    const module = await pactl(
      ...['load-module', 'module-remap-source', `master=${master}`, `source_name=${name}`],
      `source_properties=device.description=${label}`,
    );
    follow(module, name, master);
    return label;
  } catch {
    return null;
  }
}

function follow(module: string, name: string, firstMaster: string): void {
  const events = spawn('pactl', ['subscribe'], {
    stdio: ['ignore', 'pipe', 'ignore'],
    env: { ...process.env, LC_ALL: 'C' },
  });
  let master = firstMaster;
  let unused: NodeJS.Timeout | undefined;
  let looking: Promise<void> = Promise.resolve();

  function end(): void {
    clearTimeout(unused);
    events.kill();
    pactl('unload-module', module).catch(() => {});
  }

  /**
   * Makes the audio input record the current output, for example after the user has switched to headphones. The page's
   * stream isn't interrupted.
   */
  async function moveToNewOutput(): Promise<void> {
    const wanted = await playedAt();
    if (wanted === master) return;
    const outputs = await pactl('list', 'source-outputs');
    const own = outputs.split('Source Output #').find((each) => new RegExp(`Owner Module: ${module}\\b`).test(each));
    const id = own && /^\d+/.exec(own)?.[0];
    if (!id) return;
    await pactl('move-source-output', id, wanted);
    master = wanted;
  }

  async function look(): Promise<void> {
    await moveToNewOutput();
    const source = (await list('sources')).find(([, each]) => each === name)?.[0];
    const isHeard = (await list('source-outputs')).some(([, from]) => from === source);
    if (isHeard) {
      clearTimeout(unused);
      unused = undefined;
    } else unused ??= setTimeout(end, UNUSED_MS).unref();
  }

  const lookAgain = () => {
    looking = looking.then(look).catch(() => {});
  };
  events.on('error', end);
  createInterface({ input: events.stdout }).on('line', (line) => {
    if (RELEVANT_EVENT.test(line)) lookAgain();
  });
  events.unref();
  lookAgain();
}
