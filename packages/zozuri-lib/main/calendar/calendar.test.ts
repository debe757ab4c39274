import { chmodSync, existsSync, mkdtempSync, readFileSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { delimiter, join } from 'node:path';
import { afterEach, expect, test, vi } from 'vitest';
import { parseCalendarOutput } from './calendarResult';
import { getCalendarEvents } from './getCalendarEvents';

vi.mock('electron', () => import('../../../../main/testing/fakeElectron'));
afterEach(() => {
  vi.unstubAllEnvs();
  vi.restoreAllMocks();
});

test.each([
  ['{"events":[{"title":"Plan","start":"9"},{"title":"Fair","isAllDay":true}],"status":"ok"}', 'ok', ['Plan']],
  ['{"events":[],"status":"denied","error":"no store"}', 'denied', []],
  ['', 'empty', []],
  ['no record', 'parse_error', []],
])('if the script that reads the calendar prints "%s", the status is "%s"', async (printed, status, titles) => {
  vi.spyOn(console, 'log').mockReturnValue();
  const folder = mkdtempSync(join(tmpdir(), 'shell-'));
  writeFileSync(
    join(folder, 'powershell'),
    `#!/bin/sh\ncp "$5" "$0.script"\necho "$5" > "$0.path"\nprintf '%s' '${printed}'\n`,
  );
  chmodSync(join(folder, 'powershell'), 0o755);
  vi.stubEnv('PATH', `${folder}${delimiter}${process.env.PATH}`);
  const result = await getCalendarEvents('win32');
  expect([result.status, result.events.map(({ title }) => title)]).toEqual([status, titles]);
  expect(result).not.toHaveProperty('error');
  expect(readFileSync(join(folder, 'powershell.script'), 'utf8')).toContain('FindAppointmentsAsync');
  expect(existsSync(readFileSync(join(folder, 'powershell.path'), 'utf8').trim())).toBe(false);
});

test('if the calendar cannot be read, returns no events, and the reason as the status', async () => {
  vi.spyOn(console, 'log').mockReturnValue();
  expect(await getCalendarEvents('linux')).toEqual({ events: [], status: 'unsupported' });
  expect(await getCalendarEvents('darwin')).toEqual({ events: [], status: 'missing_binary' });
  expect(parseCalendarOutput('{}').result).toEqual({ events: [], status: 'ok', error: null });
});
