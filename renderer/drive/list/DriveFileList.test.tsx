// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDriveItem, aDrivePage } from '../testing/testRecords';
import { DriveFileList } from './DriveFileList';

it('keeps the keyboard focus in the list when the user opens an empty folder and returns', async () => {
  vi.stubGlobal('CSS', { escape: (text: string) => text });
  const draw = pageForTest();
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
  expect(document.activeElement).not.toBe(document.body);
  await show(3, ['folder']);
  expect(document.activeElement).toBe(row());
});
