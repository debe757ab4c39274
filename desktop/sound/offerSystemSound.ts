import { execFile, spawn } from 'node:child_process';
import { randomUUID } from 'node:crypto';
import { createInterface } from 'node:readline';
import { promisify } from 'node:util';

const run = promisify(execFile);
const LONGEST_ANSWER_MS = 5000;
/** How long a page may take to open the sound, and how long the sound stays open unused. */
const UNUSED_MS = 15_000;

/** Followed by the number of the process, so that what a killed run has left can be found and taken away. */
const PREFIX = 'system_sound_of_';

async function pactl(...args: string[]): Promise<string> {
  const env = { ...process.env, LC_ALL: 'C' };
  const { stdout } = await run('pactl', args, { timeout: LONGEST_ANSWER_MS, env });
  return stdout.trim();
}

/**
 * Another output became the usual one, or a program began or ceased to listen. All else that plays is told too, and is
 * much.
 */
const RELEVANT_EVENT = /'change' on server|'(?:new|remove)' on source-output /;

/** A line each, in columns: its number comes first. */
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
 * Makes what the machine plays an input that pages can open, as Chromium offers none. It follows the person from the
 * loudspeakers to their headphones, and goes when nobody hears it any more. Answers the label under which pages find it;
 * null where the machine has no sound server.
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

  /** The input stays the same for the page: it only takes its sound from elsewhere. */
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
