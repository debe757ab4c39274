import { type ChildProcessWithoutNullStreams, spawn } from 'node:child_process';
import { chmodSync, mkdtempSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { createInterface } from 'node:readline';
import { afterEach, expect, test } from 'vitest';

let agent: ChildProcessWithoutNullStreams;
afterEach(() => void agent.kill());

type Stream = [program: string, pid: number, source?: number, index?: number];

test('on Linux, a call is detected when another program uses the microphone and plays audio', async () => {
  const folder = mkdtempSync(join(tmpdir(), 'sound-server-'));
  const pactl = join(folder, 'pactl');
  writeFileSync(pactl, `#!/bin/sh\ncat "${folder}/$4"\n`);
  chmodSync(pactl, 0o755);
  const serve = (what: string, response: unknown) => writeFileSync(join(folder, what), JSON.stringify(response));
  const streams = (list: Stream[]) =>
    list.map(([program, pid, source, index = 1]) => ({
      index,
      source,
      corked: false,
      properties: { 'application.process.binary': program, 'application.process.id': String(pid) },
    }));
  const hear = (listening: Stream[], playing: Stream[]) => {
    serve('source-outputs', streams(listening));
    serve('sink-inputs', streams(playing));
  };
  serve('sources', [
    { index: 1, name: 'microphone' },
    { index: 2, name: 'out.monitor' },
  ]);
  const own = process.pid;
  hear([['chrome', own, 1]], [['chrome', own]]);

  agent = spawn('native-agent/linux/call-signal-agent', {
    env: { ...process.env, PATH: `${folder}:${process.env.PATH}` },
  });
  const lines = createInterface({ input: agent.stdout })[Symbol.asyncIterator]();
  const next = async () => JSON.parse((await lines.next()).value);
  const look = async () => {
    agent.stdin.write('{"command":"snapshot","payload":{}}\n');
    const { state, matchedApp } = (await next()).payload;
    return `${state} ${matchedApp}`;
  };
  expect(await next()).toMatchObject({ type: 'hello', payload: { os: 'linux' } });
  expect(await next()).toMatchObject({ type: 'update', payload: { state: 'inactive', confidence: 0 } });

  hear([['firefox', 1, 2]], [['firefox', 1]]);
  expect(await look()).toBe('inactive ');
  hear([['firefox', 1, 1]], []);
  expect(await look()).toBe('possibleCall firefox');
  hear([['firefox', 1, 1]], [['firefox', 1]]);
  expect(await look()).toBe('inCall firefox');
  // The user mutes the microphone in the call, so the browser releases the microphone. The call still continues.
  hear([], [['firefox', 1]]);
  expect([await look(), await look(), await look()]).toEqual(Array(3).fill('inCall firefox'));
  // The call has ended, and the user watches a video in the same browser. The first check reports nothing yet, because
  // the call's audio may only have stopped for a moment.
  hear([['chrome', own, 1]], [['firefox', 1, undefined, 2]]);
  agent.stdin.write('{"command":"snapshot","payload":{}}\n');
  expect(await look()).toBe('inactive ');
  // A browser that only plays a video is not in a call.
  hear([], [['firefox', 1]]);
  expect(await look()).toBe('inactive ');

  writeFileSync(join(folder, 'sources'), '');
  agent.stdin.write('{"command":"snapshot","payload":{}}\n');
  expect(await next()).toEqual({ type: 'health', payload: { status: 'degraded', reason: 'no-sound-server' } });
  agent.stdin.write('{"command":"shutdown","payload":{}}\n');
  expect(await new Promise((resolve) => agent.on('exit', resolve))).toBe(0);
});
