/*
 * Starts, finds and stops the QA dashboard, a separate program that answers on a local port.
 * Starting first checks the build and probes the port, and then launches either the bundled
 * program or the development script. The launched process is kept in one shared variable, which is
 * cleared when the process ends, fails or is stopped. A dashboard that was already running is
 * reported but not stored, so stopping leaves it alone.
 */
import { type ChildProcess, spawn } from 'node:child_process';
import { existsSync, mkdirSync } from 'node:fs';
import { get } from 'node:http';
import { join } from 'node:path';
import { app } from 'electron';
import { hostLog } from '../hostLog';
import { appRoot, hostFolder } from '../startup/hostPaths';

const PROBE_MS = 1500;

type QaStart = { started: true; alreadyRunning: boolean } | { started: false; reason: string; error?: string };

export const isQaBuild = (): boolean => process.env.ZEDER === 'qa';

/** The dashboard that this run has started: a shell script in development, otherwise a bundled program. */
let dashboard: { process: ChildProcess; isScript: boolean } | null = null;

/** True when the QA dashboard responds. It is a separate program on this computer. */
export function probeQaDashboard(): Promise<boolean> {
  return new Promise((resolve) => {
    const request = get({ host: '127.0.0.1', port: 3000, path: '/status', timeout: PROBE_MS }, (response) => {
      // The body isn't needed, but it must be consumed so that the connection is released.
      response.resume();
      // A status such as 404 still shows that a server responds; only 500 and above count as not
      // reachable.
      resolve((response.statusCode ?? 500) < 500);
    });
    // Node.js only reports the timeout and leaves the request open, so it must be destroyed here.
    // An error that follows from this comes too late to change the result.
    request.on('timeout', () => {
      resolve(false);
      request.destroy();
    });
    request.on('error', () => resolve(false));
  });
}

function follow(process: ChildProcess, isScript: boolean): void {
  const own = { process, isScript };
  const forget = () => {
    // A late exit event of an old process must not erase a newer one that has taken its place, so
    // the objects are compared.
    if (dashboard === own) dashboard = null;
  };
  dashboard = own;
  process.on('exit', forget);
  // Without a listener, an 'error' event of the child process would be thrown as an uncaught
  // exception.
  process.on('error', (error) => {
    hostLog.error(`[qaSimulator] dashboard process error: ${error.message}`);
    forget();
  });
}

/**
 * Turns an exception during the launch into a result with a reason. Only immediate errors are seen
 * here: if a program can't be found, spawn reports that later through the 'error' event, after
 * this has returned started.
 */
function startWith(what: string, start: () => string): QaStart {
  try {
    hostLog.info(`[qaSimulator] ${start()}`);
    return { started: true, alreadyRunning: false };
  } catch (error) {
    const { message } = error as Error;
    hostLog.error(`[qaSimulator] failed to ${what}: ${message}`);
    dashboard = null;
    return { started: false, reason: 'spawn-failed', error: message };
  }
}

/** Starts the dashboard that is bundled with QA builds, using the Node.js of Electron. */
function startDashboardBundle(): QaStart {
  const folder = join(process.resourcesPath, 'qa-simulator');
  const bundle = join(folder, 'dashboard.cjs');
  if (!existsSync(bundle)) return { started: false, reason: 'bundle-missing' };
  const stateFolder = join(app.getPath('userData'), 'qa-simulator');
  try {
    mkdirSync(stateFolder, { recursive: true });
  } catch (error) {
    // The launch goes on even without the folder; the failure is only logged.
    hostLog.error(`[qaSimulator] could not create state dir ${stateFolder}: ${(error as Error).message}`);
  }
  const config = join(folder, 'simulator.config.local.json');
  return startWith('fork bundled dashboard', () => {
    // ELECTRON_RUN_AS_NODE makes Electron's own executable behave as plain Node.js, so no separate
    // installation is needed. The config variable is added only when its file exists.
    const child = spawn(process.execPath, [bundle, 'dashboard'], {
      stdio: 'ignore',
      env: {
        ...process.env,
        ELECTRON_RUN_AS_NODE: '1',
        QA_SIM_STATE_DIR: stateFolder,
        ...(existsSync(config) ? { QA_SIM_CONFIG: config } : {}),
      },
    });
    follow(child, false);
    return `forked bundled dashboard (pid ${child.pid}, state ${stateFolder})`;
  });
}

function findSimulatorFolder(): string | undefined {
  const places = [process.cwd(), appRoot, join(appRoot, '..'), join(hostFolder, '..', '..')];
  return places
    .map((place) => join(place, 'qa-chat-simulator'))
    .find((folder) => existsSync(join(folder, 'qa-sim.sh')));
}

function startDashboardScript(): QaStart {
  if (process.platform === 'win32') return { started: false, reason: 'windows' };
  const folder = findSimulatorFolder();
  if (!folder) return { started: false, reason: 'simulator-not-found' };
  return startWith('spawn dashboard', () => {
    // A detached child leads its own process group on POSIX systems, which is what lets
    // stopQaDashboard signal the whole group. unref then keeps the child from holding up the app's
    // exit.
    const child = spawn('bash', ['qa-sim.sh', 'dashboard'], { cwd: folder, detached: true, stdio: 'ignore' });
    child.unref();
    follow(child, true);
    return `spawned dashboard in ${folder} (pid ${child.pid})`;
  });
}

export async function startQaDashboard(): Promise<QaStart> {
  if (!isQaBuild()) return { started: false, reason: 'not-qa' };
  if (await probeQaDashboard()) return { started: true, alreadyRunning: true };
  // A process that is stored but doesn't respond yet is probably still starting, so a second one
  // isn't launched.
  if (dashboard) return { started: true, alreadyRunning: false };
  return app.isPackaged ? startDashboardBundle() : startDashboardScript();
}

export async function stopQaDashboard(): Promise<void> {
  const running = dashboard;
  // Cleared before the signal, so that a second call finds nothing to stop.
  dashboard = null;
  const pid = running?.process.pid;
  if (!running || !pid) return;
  try {
    // The negative ID ends the whole process group of the script, including the servers that the script has started.
    process.kill(running.isScript ? -pid : pid, 'SIGTERM');
    const what = running.isScript ? `dashboard (pgid ${pid})` : `bundled dashboard (pid ${pid})`;
    hostLog.info(`[qaSimulator] stopped ${what}`);
  } catch {
    // If the signal to the group or process fails, the child is signalled directly.
    running.process.kill('SIGTERM');
  }
}
