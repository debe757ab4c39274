import { execFile, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';

const run = promisify(execFile);
const LONGEST_ANSWER_MS = 5000;
/** Milliseconds. A page must open the input within this time. An unused input is removed after the same time. */
const UNUSED_MS = 15_000;

/** Followed by the process ID, so that the next start can remove inputs that a crashed run has left. */
const PREFIX = 'system_sound_of_';

async function pactl(...args: string[]): Promise<string> {
  const env = { ...process.env, LC_ALL: 'C' };
  const { stdout } = await run('pactl', args, { timeout: LONGEST_ANSWER_MS, env });
  return stdout.trim();
}

/**
 * Matches only a change of the default output, and programs that start or stop recording. `pactl` reports many other
 * events.
 */
const RELEVANT_EVENT = /'change' on server|'(?:new|remove)' on source-output /;

/** Returns a row for each entry. Its first column is the ID. */
const list = async (what: string): Promise<string[][]> =>
  (await pactl('list', 'short', what)).split('\n').map((line) => line.split('\t'));

const playedAt = async (): Promise<string> => `${await pactl('get-default-sink')}.monitor`;

function isRunning(processId: number): boolean {
  try {
    process.kill(processId, 0);
    return true;
  } catch {
    return false;
  }
}

async function removeLeftSources(): Promise<void> {
  for (const [module = '', , args = ''] of await list('modules')) {
    const owner = new RegExp(`source_name=${PREFIX}(\\d+)`).exec(args)?.[1];
    if (owner && !isRunning(Number(owner))) await pactl('unload-module', module).catch(() => {});
  }
}

/**
 * Creates an audio input with everything that the computer plays, because Chromium has none on Linux. When the user
 * switches to headphones, the input follows. It is removed when it is no longer used. Returns the input's label for
 * pages, or null when there is no sound server.
 */
export async function offerSystemSound(): Promise<string | null> {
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

  /** Connects the same input to the new output, so that the page's stream isn't interrupted. */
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
