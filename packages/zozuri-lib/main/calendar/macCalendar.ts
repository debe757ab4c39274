import { execFile } from 'node:child_process';
import { existsSync } from 'node:fs';
import { readFile, rm } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { dirname, join } from 'node:path';
import { promisify } from 'node:util';
import { app } from 'electron';
import { messageOf } from '../../../../common/messageOf';
import { CALENDAR_TIMEOUT_MS, type CalendarResult, failedCalendar, parseCalendarOutput } from './calendarResult';

const run = promisify(execFile);

function findHelper(): string | undefined {
  const installed = join(dirname(dirname(process.execPath)), 'software');
  // An installed app can have any working directory, for example Downloads, so no program is run from there.
  const folders = [installed, ...(app.isPackaged ? [] : [join(process.cwd(), 'native-agent', 'dist')])];
  return folders
    .map((folder) => join(folder, 'CalendarHelper.app'))
    .find((helper) => existsSync(join(helper, 'Contents/MacOS/calendar-helper')));
}

/**
 * Reads the calendar with a helper app, for which macOS asks the user for permission. The helper writes its result to a
 * file.
 */
export async function macCalendar(): Promise<CalendarResult> {
  const helper = findHelper();
  if (!helper) {
    console.log('[zozuri-calendar] CalendarHelper.app not found — build it into native-agent/dist');
    return failedCalendar('missing_binary');
  }
  const file = join(tmpdir(), `zozuri-cal-${Date.now()}.json`);
  try {
    const args = ['--wait-apps', helper, '--args', '--output', file];
    await run('/usr/bin/open', args, { timeout: CALENDAR_TIMEOUT_MS, windowsHide: true });
  } catch (error) {
    console.log(`[zozuri-calendar] open CalendarHelper.app error: ${messageOf(error)}`);
    await rm(file, { force: true }).catch(() => {});
    return failedCalendar('error');
  }
  if (!existsSync(file)) {
    console.log('[zozuri-calendar] output file not created');
    return failedCalendar('error');
  }
  try {
    const text = (await readFile(file, 'utf8')).trim();
    if (!text) return failedCalendar('empty');
    const { result, allDay } = parseCalendarOutput(text);
    const count = `${result.events.length + allDay} events (${allDay} all-day filtered)`;
    console.log(`[zozuri-calendar] got ${count}, status: ${result.status}`);
    return result;
  } catch (error) {
    console.log(`[zozuri-calendar] read/parse error: ${messageOf(error)}`);
    return failedCalendar('parse_error');
  } finally {
    await rm(file, { force: true }).catch(() => {});
  }
}
