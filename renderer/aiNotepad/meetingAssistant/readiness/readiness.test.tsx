// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import type { CaptureReadiness } from '../../../../common/zozuri/zozuriRecords';
import { pageForTest } from '../../../foundation/testing/pageForTest';
import { initialZozuri } from '../../state/captureState';
import { ModelDownloadOverlay } from './ModelDownloadOverlay';
import { ReadyToTakeNotesView } from './ReadyToTakeNotesView';
import { readinessChecks } from './readinessChecks';
import { allReadinessRowsReady } from './readinessTexts';

/**
 * The cases below rely on the initial state being `unknown`, because only then does `hasModel`
 * count as an installed model.
 */
const { model: unknownModel } = initialZozuri();
const ready = { ...unknownModel, state: 'ready' as const, percent: 100 };
/**
 * Describes a computer on which nothing is missing except a reported model. Each case overrides
 * only what it is about. `screen` stays null unless given, which leaves out the third row.
 */
const on = (platform: CaptureReadiness['platform'], rest: Partial<CaptureReadiness> = {}): CaptureReadiness => ({
  platform,
  microphone: 'granted',
  screen: null,
  canTranscribe: true,
  hasModel: false,
  ...rest,
});

// Each case holds its name, the state of the model, the host's answer (null while it is pending)
// and the expected rows. The rows come in a fixed order: model, microphone and, if the host
// reports a screen permission, call audio.
test.each([
  ['still checking the permissions', ready, null, ['ready', 'working Checking…']],
  ['nothing on Linux', ready, on('linux'), ['ready', 'ready']],
  [
    'nothing if the system asks for permission later',
    ready,
    on('linux', { microphone: 'unknown' }),
    ['ready', 'ready'],
  ],
  [
    'the microphone permission on Windows',
    ready,
    on('win32', { microphone: 'not-determined' }),
    ['ready', 'needs microphone-settings'],
  ],
  [
    'everything on a new Mac',
    unknownModel,
    on('darwin', { microphone: 'not-determined', screen: 'not-determined' }),
    ['needs download', 'needs allow-microphone', 'needs screen-settings'],
  ],
  [
    'a permission that the user has refused',
    ready,
    on('darwin', { microphone: 'denied', screen: 'granted' }),
    ['ready', 'needs microphone-settings', 'ready'],
  ],
  [
    'the model after a failed download, with a retry',
    { ...ready, state: 'error' as const, retryable: true },
    on('linux'),
    ['needs retry', 'ready'],
  ],
  [
    'nothing if the model was downloaded before this start',
    unknownModel,
    on('linux', { hasModel: true }),
    ['ready', 'ready'],
  ],
  ['the program that transcribes', ready, on('linux', { canTranscribe: false }), ['needs', 'ready']],
  [
    'the model after a failed download that cannot be retried',
    { ...ready, state: 'error' as const, retryable: false },
    on('linux'),
    ['needs', 'ready'],
  ],
])('lists what is missing on this computer for taking notes: %s', (_, model, readiness, rows) => {
  const checks = readinessChecks(model, readiness);
  // Shortens each row to its tone and, if there is one, the kind of its action. A refused
  // microphone gives `needs microphone-settings`, while a failed download without a retry gives
  // just `needs`.
  const told = checks.map(({ tone, detail, action }) => {
    // A working row has no action, so its detail tells what it is waiting for. For other rows
    // without an action, the detail is left out.
    const more = action?.kind ?? (tone === 'working' ? detail : '');
    return more ? `${tone} ${more}` : tone;
  });
  expect(told).toEqual(rows);
  // Ties the summary to the rows: a single `working` or `needs` row is enough to make it false.
  expect(allReadinessRowsReady(checks)).toBe(rows.every((row) => row === 'ready'));
});

test('the welcome card hides the requirements for taking notes when all of them are met', async () => {
  const draw = pageForTest();
  // Derives `ready` from the same rows that it shows, as the view expects of its caller.
  const show = (checks: ReturnType<typeof readinessChecks>) =>
    draw(
      <ReadyToTakeNotesView
        checks={checks}
        ready={allReadinessRowsReady(checks)}
        compact
        blockedReason={null}
        onAction={() => {}}
        onCheckAgain={() => {}}
      />,
    );
  // The refused screen permission makes one row `needs`, so even the compact card shows the list
  // and the hint.
  await show(readinessChecks(ready, on('darwin', { screen: 'denied' })));
  expect(document.body.textContent).toContain('quit and reopen the app');
  // With the permission granted, all three rows are ready, so no list items may remain.
  await show(readinessChecks(ready, on('darwin', { screen: 'granted' })));
  expect([document.querySelectorAll('li').length, document.body.textContent]).toEqual([
    0,
    expect.stringContaining('All set'),
  ]);
});

test('a closed error message stays hidden until a different error occurs', async () => {
  const draw = pageForTest();
  const onRetry = vi.fn();
  const fail = (error: string, retryable = true) =>
    draw(<ModelDownloadOverlay model={{ ...ready, state: 'error', error, retryable }} onRetryDownload={onRetry} />);
  // Finds a button by its position: 0 closes the message and 1 retries. An index without a button
  // clicks nothing. `act` lets React finish its updates before the next expectation.
  const press = (index: number) => act(async () => document.querySelectorAll('button')[index]?.click());
  await fail('no space');
  // Retrying comes before closing, because the closed message no longer offers its buttons.
  await press(1);
  expect(onRetry).toHaveBeenCalledOnce();
  await press(0);
  // The same text again must not bring the closed message back.
  await fail('no space');
  expect(document.querySelector('[role="alert"]')).toBe(null);
  // A new text shows the message again. This error can't be retried, so only the close button is
  // left.
  await fail('damaged', false);
  expect([document.body.textContent, document.querySelectorAll('button').length]).toEqual([
    expect.stringContaining('damaged'),
    1,
  ]);
  await draw(<ModelDownloadOverlay model={{ ...ready, state: 'downloading', percent: 7 }} onRetryDownload={onRetry} />);
  expect(document.body.textContent).toContain('(7%)');
});
