/*
 * Runs a child process and turns its output into health reports and call updates. `start` spawns
 * the program, and `handleAgentLine` passes what it prints to the gate or to `setHealth`, which
 * stores the health for `getStatus` and sends it on. When the process exits, the `exit` handler
 * schedules another `start`, unless `stop` came first or too many restarts were needed. The
 * variable `agent` holds the current process, and the handlers compare it with their own `child`,
 * so that lines from an earlier or stopped process are ignored.
 */
import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { createInterface } from 'node:readline';
import { isPlainObject } from '../../../../common/isRecord';
import { messageOf } from '../../../../common/messageOf';
import { CALL_SIGNAL_CHANNELS } from '../../../../common/zozuri/zozuriChannels';
import type { AgentHealth } from '../../../../common/zozuri/zozuriRecords';
import { getSidecarPaths } from '../getSidecarPaths';
import { CALL_SIGNAL_HEALTH, normalizeHealthEvent } from './callSignal';
import type { AgentProcess, ManagerContext } from './managerContext';

const RESTART_DELAY_MS = 1500;
/**
 * Restarts older than this no longer count toward `MOST_RESTARTS`. If each start crashes at once,
 * restarts are scheduled at about 0, 1.5, 3 and 4.5 s, and after the crash at about 6 s no further
 * one follows.
 */
const RESTART_SPAN_MS = 60_000;
const MOST_RESTARTS = 4;

/** Starts the agent program and restarts it after a crash. Both sides send one JSON object per line. */
export function createAgentProcess(context: ManagerContext): AgentProcess {
  const { log } = context;
  let isStopped = false;
  let agent: ChildProcessWithoutNullStreams | null = null;
  let spawns = 0;
  let restartTimes: number[] = [];
  let restartTimer: NodeJS.Timeout | undefined;
  let health: AgentHealth = normalizeHealthEvent({ status: CALL_SIGNAL_HEALTH.STARTING, reason: 'agent-init' });

  function setHealth(record: unknown) {
    health = normalizeHealthEvent(record);
    log('log', `[zozuri] health: ${health.status} ${health.reason}`);
    context.emit('health', health);
    context.sendToMain(CALL_SIGNAL_CHANNELS.HEALTH, health);
  }
  const degrade = (reason: string) => setHealth({ status: CALL_SIGNAL_HEALTH.DEGRADED, reason });

  // A line that isn't JSON degrades the health, but the process keeps running and later lines are
  // still read. JSON that isn't an object, such as `5`, has no type here and is ignored, just like
  // an unknown type.
  function handleAgentLine(line: string) {
    if (!line.trim()) return;
    let message: unknown;
    try {
      message = JSON.parse(line);
    } catch {
      degrade('invalid-json');
      return;
    }
    log('debug', `[zozuri][agent-raw] ${line.trim()}`);
    const { type, payload } = isPlainObject(message) ? message : {};
    if (type === 'hello') {
      const { version, os } = isPlainObject(payload) ? payload : {};
      log('log', `[zozuri] agent hello: version=${version || 'na'} os=${os || '?'}`);
      setHealth({ status: CALL_SIGNAL_HEALTH.RUNNING, reason: `hello:${version || 'na'}` });
    } else if (type === 'update') context.gate.handleAgentUpdate(payload);
    else if (type === 'health') setHealth(payload);
  }

  function handleErrorOutput(chunk: string) {
    const text = chunk.trim();
    if (!text) return;
    const line = `[call-signal-agent] ${text}`;
    if (!context.options.log) console.log(line);
    // The order matters: a chunk that names a probe and also contains "failed" becomes a warning,
    // not a debug message. A chunk can hold several lines, and one match sets the level for all of
    // them.
    if (/error|missing|failed|panic/i.test(text)) context.options.log?.warn(line);
    else if (/dedicated-udp-probe|webrtcPolls/.test(text)) context.options.log?.debug(line);
    else context.options.log?.info(line);
  }

  // True means that the line was handed to the stream, not that the agent has read it. A write
  // that fails later is reported by the `error` listener of `stdin`.
  function send(command: string, payload: object): boolean {
    if (!agent || agent.killed || !agent.stdin.writable) return false;
    try {
      agent.stdin.write(`${JSON.stringify({ command, payload })}\n`);
      return true;
    } catch {
      degrade('stdin-write-failed');
      return false;
    }
  }

  /**
   * Tells a restarted agent that the app itself uses the microphone. Without this message, the agent could mistake the
   * capture for a call, or the real call would seem to have ended.
   */
  function tellOfRunningCapture(pid: number | undefined) {
    const { stats } = context.capture.state;
    if (spawns < 2 || !stats.active) return;
    stats.agentRestarts += 1;
    const hint = stats.lastHint;
    if (hint?.active) send('rendererMicHint', { active: true });
    const told = hint ? `active=${hint.active} ${Math.round((Date.now() - hint.at) / 1000)}s ago` : 'never sent';
    const restart = `restart #${stats.agentRestarts}, pid=${pid}`;
    log(
      'log',
      `[zozuri][diag] agent restarted DURING capture (${restart}) — mic hint is sent again; last hint ${told}`,
    );
  }

  // Because this is `async`, an exception from `spawn` becomes a rejection, which the restart
  // timer catches and reports. The call does nothing while a process is held or after `stop`.
  async function start() {
    if (isStopped || agent) return;
    const path = getSidecarPaths().callSignalAgent;
    log('log', `[zozuri] agent path: ${path ?? 'call-signal-agent'} exists=${path !== null}`);
    if (!path) {
      degrade('agent-missing');
      return;
    }
    // Each process has to establish its own baseline, so the gate forgets the reports of the last
    // one before this one can send any.
    context.gate.agentStarts();
    log('log', '[zozuri] manager started — gate suppressed for 15s (startup grace)');
    setHealth({ status: CALL_SIGNAL_HEALTH.STARTING, reason: 'spawn' });
    const child = spawn(path, [], { stdio: 'pipe', windowsHide: true });
    agent = child;
    spawns += 1;

    const lines = createInterface({ input: child.stdout });
    lines.on('line', (line) => {
      if (agent === child) handleAgentLine(line);
    });
    child.stderr.setEncoding('utf8').on('data', handleErrorOutput);
    // Without a listener, Node would throw the stream's `error` event as an uncaught exception,
    // for example when the agent dies during a write.
    child.stdin.on('error', () => {
      if (agent === child) degrade('stdin-write-failed');
    });
    child.on('error', (error) => {
      log('error', `[call-signal-agent error] ${error.stack || error.message}`);
      // If the program couldn't be started, the `exit` event that normally clears `agent` never comes.
      if (child.pid === undefined && agent === child) agent = null;
      degrade(`spawn-error:${error.message || 'unknown'}`);
    });
    child.on('exit', (code, signal) => {
      log('log', `[zozuri] agent exited code=${code} signal=${signal}`);
      lines.close();
      if (agent === child) agent = null;
      // `stop` sets `isStopped` before it kills the process, so a wanted exit isn't reported as
      // degraded.
      const status = isStopped ? CALL_SIGNAL_HEALTH.STOPPED : CALL_SIGNAL_HEALTH.DEGRADED;
      setHealth({ status, reason: `exit:${code}:${signal ?? 'none'}` });
      scheduleAgentRestart('unexpected-exit');
    });
    tellOfRunningCapture(child.pid);
  }

  function scheduleAgentRestart(reason: string) {
    if (isStopped) return;
    const now = Date.now();
    const { active } = context.capture.state.stats;
    restartTimes = restartTimes.filter((time) => now - time <= RESTART_SPAN_MS);
    if (restartTimes.length >= MOST_RESTARTS) {
      const reached = `agent restart limit reached (${MOST_RESTARTS} in 60s) reason=${reason}`;
      log('error', `[zozuri][diag] ${reached} — call detection stays down; captureActive=${active}`);
      degrade(`restart-limit:${reason}`);
      return;
    }
    restartTimes.push(now);
    const attempt = `attempt=${restartTimes.length}/${MOST_RESTARTS}`;
    log('warn', `[zozuri][diag] agent restart scheduled reason=${reason} ${attempt} captureActive=${active}`);
    restartTimer = setTimeout(() => {
      start().catch((error) => degrade(`restart-failed:${messageOf(error) || 'unknown'}`));
    }, RESTART_DELAY_MS);
  }

  return {
    start,
    send,
    requestSnapshot: () => send('snapshot', {}),
    getStatus: () => ({
      isRunning: agent !== null && !agent.killed,
      degradedReason: health.status === CALL_SIGNAL_HEALTH.DEGRADED ? health.reason : '',
    }),
    stop() {
      // Set first, so that neither the exit that follows nor a later call of `start` brings the
      // agent back.
      isStopped = true;
      clearTimeout(restartTimer);
      // Must come before `kill`, because `send` doesn't write to a killed process.
      send('shutdown', {});
      agent?.kill();
      agent = null;
      setHealth({ status: CALL_SIGNAL_HEALTH.STOPPED, reason: 'manager-stopped' });
    },
  };
}
