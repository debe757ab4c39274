import { execFile } from 'node:child_process';
import { rm, writeFile } from 'node:fs/promises';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { promisify } from 'node:util';
import { messageOf } from '../../../../common/messageOf';
import { CALENDAR_TIMEOUT_MS, type CalendarResult, failedCalendar, parseCalendarOutput } from './calendarResult';

const run = promisify(execFile);
const DAYS = 14;

/**
 * PowerShell script that reads the Windows calendar. PowerShell can't await asynchronous functions, so the script has
 * its own `Wait-For`.
 */
const script = (from: string) => `$ErrorActionPreference = 'SilentlyContinue'
Add-Type -AssemblyName System.Runtime.WindowsRuntime
$null = [Windows.ApplicationModel.Appointments.AppointmentManager, Windows.ApplicationModel.Appointments, ContentType = WindowsRuntime]
$asTask = ([System.WindowsRuntimeSystemExtensions].GetMethods() | Where-Object {
  $_.Name -eq 'AsTask' -and $_.GetParameters().Count -eq 1 -and $_.GetParameters()[0].ParameterType.Name -eq 'IAsyncOperation\`1'
})[0]
function Wait-For($operation, $type) {
  $task = $asTask.MakeGenericMethod($type).Invoke($null, @($operation))
  $null = $task.Wait(-1)
  $task.Result
}
$access = [Windows.ApplicationModel.Appointments.AppointmentStoreAccessType]::AllCalendarsReadOnly
$store = Wait-For ([Windows.ApplicationModel.Appointments.AppointmentManager]::RequestStoreAsync($access)) ([Windows.ApplicationModel.Appointments.AppointmentStore])
if (-not $store) {
  @{ events = @(); status = 'denied'; error = 'Calendar store not available' } | ConvertTo-Json -Compress -Depth 3
  exit
}
$start = [DateTimeOffset]::Parse('${from}')
$span = [TimeSpan]::FromDays(${DAYS})
$calendars = Wait-For ($store.FindAppointmentCalendarsAsync()) ([System.Collections.Generic.IReadOnlyList[Windows.ApplicationModel.Appointments.AppointmentCalendar]])
$own = @($calendars | Where-Object { -not $_.IsHidden -and ($_.CanCreateOrUpdateAppointments) } | ForEach-Object { $_.LocalId })
$found = Wait-For ($store.FindAppointmentsAsync($start, $span)) ([System.Collections.Generic.IReadOnlyList[Windows.ApplicationModel.Appointments.Appointment]])
$events = @($found | Where-Object { -not $_.AllDay -and ($own.Count -eq 0 -or $own -contains $_.CalendarId) } | ForEach-Object {
  @{
    id = $_.LocalId
    title = $_.Subject
    start = $_.StartTime.ToString('o')
    end = $_.StartTime.Add($_.Duration).ToString('o')
    location = $_.Location
    isAllDay = $false
  }
})
@{ events = $events; status = 'ok' } | ConvertTo-Json -Compress -Depth 3
`;

export async function windowsCalendar(): Promise<CalendarResult> {
  const file = join(tmpdir(), `zozuri-cal-${Date.now()}.ps1`);
  try {
    await writeFile(file, script(new Date().toISOString()), { mode: 0o600 });
  } catch (error) {
    console.log(`[zozuri-calendar] failed to write temp PS script: ${messageOf(error)}`);
    return failedCalendar('error');
  }
  let text: string;
  try {
    const args = ['-NoProfile', '-ExecutionPolicy', 'Bypass', '-File', file];
    text = (await run('powershell', args, { timeout: CALENDAR_TIMEOUT_MS, windowsHide: true })).stdout.trim();
  } catch (error) {
    console.log(`[zozuri-calendar] Windows PowerShell error: ${messageOf(error)}`);
    return failedCalendar('error');
  } finally {
    await rm(file, { force: true }).catch(() => {});
  }
  if (!text) return failedCalendar('empty');
  try {
    const { events, status } = parseCalendarOutput(text).result;
    return { events, status };
  } catch (error) {
    console.log(`[zozuri-calendar] Windows parse error: ${messageOf(error)}`);
    return failedCalendar('parse_error');
  }
}
