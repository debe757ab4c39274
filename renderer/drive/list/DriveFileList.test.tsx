// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, onTestFinished, vi } from 'vitest';
import { HOUR_MS } from '../../../common/durations';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDrive, aDriveItem, aDrivePage } from '../testing/testRecords';
import { DriveFileList } from './DriveFileList';

it('keeps the keyboard focus in the list when the user opens an empty folder and returns', async () => {
  // jsdom doesn't provide `CSS.escape`. The ids in this test need no escaping.
  vi.stubGlobal('CSS', { escape: (text: string) => text });
  const draw = pageForTest();
  // A higher `navigationRevision` stands for opening another folder. It is the key of the rows, so
  // they are mounted anew.
  const show = (navigationRevision: number, items: string[]) => {
    const page = aDrivePage(items.map((id) => aDriveItem(id)));
    return draw(
      <DriveFileList model={testPanelModel({ state: { ...initialDriveState(), navigationRevision }, page })} />,
    );
  };
  const row = () => document.querySelector<HTMLElement>('[data-drive-name]');
  await show(1, ['folder']);
  await act(async () => row()?.focus());
  await show(2, []);
  // Removing the focused row leaves the focus on the body, and the list must then move it to the
  // empty hint.
  expect(document.activeElement).not.toBe(document.body);
  await show(3, ['folder']);
  // `row()` looks up the element again, because the row from the first folder no longer exists.
  expect(document.activeElement).toBe(row());
});

it('updates the age of a file while its folder stays open', async () => {
  // The fake timers also replace `Date`, so the file's time and the displayed age use the same
  // clock.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  const page = aDrivePage([{ ...aDriveItem('file'), updated_at: new Date().toISOString() }]);
  await pageForTest()(<DriveFileList model={testPanelModel({ page })} />);
  expect(document.body.textContent).toContain('just now');
  // Moves the clock and runs the due timers. The test doesn't draw the list again, so the list
  // must update the age itself.
  await act(async () => void vi.advanceTimersByTime(2 * HOUR_MS));
  expect(document.body.textContent).toContain('2 hours ago');
});

it('keeps the rows in place while a menu is open, so that a click on "Rename" doesn’t hit "Copy"', async () => {
  const draw = pageForTest();
  const show = (...ids: string[]) =>
    draw(<DriveFileList model={testPanelModel({ page: aDrivePage(ids.map((id) => aDriveItem(id))) })} />);
  const rows = () => [...document.querySelectorAll<HTMLElement>('[data-drive-row]')].map((row) => row.dataset.driveRow);
  const button = () => document.querySelector('[data-drive-menu="2"]');
  // The event has to bubble, because React listens at the root and not on the button.
  const press = (type: string) => act(async () => button()?.dispatchEvent(new MouseEvent(type, { bubbles: true })));
  const wait = () => act(() => vi.advanceTimersByTimeAsync(1000));
  // Must come before the first drawing, so that timers started by the list are fake too.
  vi.useFakeTimers();
  onTestFinished(() => void vi.useRealTimers());
  await show('1', '2');
  // The new order has arrived before the menu opens, but the rows have not moved yet.
  await show('2', '1');
  // The click opens the menu while the new order is still pending. The order must then stay
  // pending, however long the menu is open.
  await press('click');
  await wait();
  expect(rows()).toEqual(['1', '2']);
  // This press ends the hold, and the pending order appears without new data.
  await press('mousedown');
  await wait();
  expect(rows()).toEqual(['2', '1']);
});

it('calls the user’s own drive "My Drive" in the trash, whatever name the server sends', async () => {
  // `myDriveId` equals the drive's id, which makes the label ignore `display_name`. The drive menu
  // is only drawn when the location's kind is `trash`.
  const state = { ...initialDriveState(), myDriveId: '1', drives: [aDrive('1', { display_name: 'Robin Hale' })] };
  state.location = { ...state.location, kind: 'trash', driveId: '1' };
  await pageForTest()(<DriveFileList model={testPanelModel({ state })} />);
  expect(document.querySelector('option[value="1"]')?.textContent).toBe('My Drive');
});
