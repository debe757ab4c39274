/*
 * Runs the manager against a real child process, a small script that speaks the line-based JSON
 * protocol of the agent, and follows it through the `health` events. The script is written to a
 * new folder for each test, and the mocked `getSidecarPaths` points to it. Timers and the date are
 * fake in the test but real in the child, so restarts are triggered by moving the clock, while
 * output is awaited in real time. The last test needs no process and checks how raw updates are
 * normalized.
 */
import { chmodSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { afterEach, beforeEach, expect, test, vi } from 'vitest';
import { getSidecarPaths } from '../getSidecarPaths';
import { normalizeAgentUpdate, normalizeHealthEvent } from './callSignal';
import { startTestManager } from './testManager';

vi.mock('../getSidecarPaths', () => ({ getSidecarPaths: vi.fn() }));

/** A fake agent program. It saves each command that it receives, and exits after the command `snapshot`. */
const PROGRAM = `#!${process.execPath}
const { appendFileSync } = require('node:fs');
const say = (type, payload) => console.log(JSON.stringify({ type, payload }));
process.on('SIGTERM', () => setTimeout(() => process.exit(0), 200));
console.log('no record');
say('unheard-of', {});
say('update', { state: 'inCall', confidence: 59.5, matchedApp: 'Zoom' });
say('hello', { os: 'test' });
require('node:readline').createInterface({ input: process.stdin }).on('line', (line) => {
  appendFileSync(__filename + '.heard', line + '\\n');
  if (JSON.parse(line).command === 'snapshot') process.exit(3);
});
`;

let program: string;
let started: ReturnType<typeof startTestManager>;
let reasons: string[];

beforeEach(() => {
  program = join(mkdtempSync(join(tmpdir(), 'agent-')), 'agent.cjs');
  writeFileSync(program, PROGRAM);
  chmodSync(program, 0o755);
  vi.mocked(getSidecarPaths).mockReturnValue({ callSignalAgent: program } as ReturnType<typeof getSidecarPaths>);
  // `setImmediate` stays real, because `healthUntil` needs it to let the output of the child
  // arrive.
  vi.useFakeTimers({ toFake: ['setTimeout', 'clearTimeout', 'Date'] });
  started = startTestManager();
  reasons = [];
  // Saves each report as one string, such as `running hello:na`, in the order of arrival.
  started.eventBus.on('health', ({ status, reason }) => reasons.push(`${status} ${reason}`));
});
afterEach(() => {
  started.manager.stop();
  vi.useRealTimers();
});

/** Returns all reports about the state of the agent program, up to the report `last`. */
async function healthUntil(last: string): Promise<string[]> {
  // Gives the event loop a turn until the report is there. It has no limit of its own, so a
  // missing report shows up as a timeout of the test.
  while (!reasons.includes(last)) await new Promise((resolve) => setImmediate(resolve));
  // Empties the list, so that the next wait sees new reports only. Otherwise, a second wait for
  // `running hello:na` would end at once.
  return reasons.splice(0);
}

/**
 * The file appears with the first command, so until then the list is empty.
 */
const heard = () => (existsSync(`${program}.heard`) ? readFileSync(`${program}.heard`, 'utf8').trim().split('\n') : []);

test('the program that detects calls ends when its manager stops', async () => {
  const { manager, beginCapture } = started;
  // Before the start, no process can take the command.
  expect(manager.requestSnapshot()).toBe(false);
  await manager.start();
  // The second start must not launch another process: the list below contains `starting spawn`
  // once.
  await manager.start();
  // The line `no record` isn't JSON and degrades the status until `hello` arrives. The record of
  // unknown type causes no report.
  expect(await healthUntil('running hello:na')).toEqual([
    'starting spawn',
    'degraded invalid-json',
    'running hello:na',
  ]);
  expect(manager.getStatus()).toMatchObject({ running: true, lastState: 'inCall', confidence: 60, degradedReason: '' });
  beginCapture();
  manager.stop();
  expect(await healthUntil('stopped exit:0:none')).toEqual(['stopped manager-stopped', 'stopped exit:0:none']);
  // The order matters: the stop first ends the capture, which withdraws the microphone hint, and
  // then tells the program to shut down.
  expect(heard()).toEqual([
    '{"command":"rendererMicHint","payload":{"active":true}}',
    '{"command":"rendererMicHint","payload":{"active":false}}',
    '{"command":"shutdown","payload":{}}',
  ]);
  // An exit after a stop is expected, so even a minute later nothing may be restarted.
  vi.advanceTimersByTime(60_000);
  expect(manager.getStatus().running).toBe(false);
});

test('the program that detects calls is restarted after a crash, but at most four times per minute', async () => {
  const { manager, beginCapture, stats, takeHappened } = started;
  await manager.start();
  await healthUntil('running hello:na');
  beginCapture();
  for (let death = 1; death <= 4; death++) {
    // The script answers `snapshot` by exiting with code 3, which the manager sees as a crash.
    manager.requestSnapshot();
    await healthUntil('degraded exit:3:none');
    // Moves the clock past the delay before a restart. Four rounds take 4 × 1500 = 6000 ms, so all
    // the crashes fall into one minute.
    vi.advanceTimersByTime(1500);
    await healthUntil('running hello:na');
  }
  expect(stats.agentRestarts).toBe(4);
  manager.requestSnapshot();
  await healthUntil('degraded restart-limit:unexpected-exit');
  // The capture goes on through the crashes, so each new process has to hear that the microphone
  // is in use: the first one and four restarted ones make five.
  expect(heard().filter((line) => line.includes('"active":true'))).toHaveLength(5);
  expect(takeHappened()).toEqual(['capture']);
  // The limit is final: a restart doesn't follow even when the minute is over.
  vi.advanceTimersByTime(60_000);
  expect(manager.getStatus()).toMatchObject({ running: false, degradedReason: 'restart-limit:unexpected-exit' });
});

test('the app reports when the program that detects calls is missing or not executable', async () => {
  const { manager } = started;
  chmodSync(program, 0o644);
  await manager.start();
  // The failure to launch is reported later, not by `start` itself. Only part of the text is
  // compared, because the rest depends on the error.
  while (!reasons.some((reason) => reason.includes('spawn-error'))) await new Promise(setImmediate);
  expect(manager.getStatus().running).toBe(false);
  vi.mocked(getSidecarPaths).mockReturnValue({ callSignalAgent: null } as ReturnType<typeof getSidecarPaths>);
  await manager.start();
  expect(manager.getStatus().degradedReason).toBe('agent-missing');
  // Without a program, waiting is useless, so no restart may be planned.
  expect(vi.getTimerCount()).toBe(0);
});

test('missing and invalid fields in an update from the agent get default values', () => {
  const confidences = [59.5, 150, -3, '80', Number.NaN].map(
    (confidence) => normalizeAgentUpdate({ confidence }).confidence,
  );
  // 59.5 is rounded to 60, 150 and -3 are moved to the limits 100 and 0, and the text `'80'` isn't
  // converted but counts as 0, like `NaN`.
  expect(confidences).toEqual([60, 100, 0, 0, 0]);
  // Values of a wrong type aren't converted: 1 isn't `true`, and `'4'` isn't 4. From the list, the
  // empty text and the number are removed, while the valid `a` stays.
  expect(
    normalizeAgentUpdate({
      state: 'busy',
      source: 'x',
      matchedApp: 5,
      signals: { micActive: 1, dedicatedInCall: true },
      diagnostics: { micInputApps: ['a', '', 3], webrtcPolls: '4' },
    }),
  ).toMatchObject({
    state: 'inactive',
    source: 'os',
    matchedApp: '',
    signals: { micActive: false, dedicatedInCall: true },
    diagnostics: { micInputApps: ['a'], webrtcPolls: 0, dedicatedMediaBaseline: -1, tier: '' },
  });
  // An unknown status counts as degraded, and a reason of 300 characters is cut to 200.
  expect(normalizeHealthEvent({ status: 'ok', reason: 'x'.repeat(300) })).toMatchObject({
    status: 'degraded',
    reason: 'x'.repeat(200),
  });
  expect(normalizeHealthEvent({ status: 'running', reason: '  ' })).toMatchObject({ status: 'running', reason: '' });
});
