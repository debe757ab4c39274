// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { DrivePanelModel } from '../panel/drivePanelModel';
import { initialDriveState } from '../state/driveState';
import { testPanelModel } from '../testing/testPanelModel';
import { aDriveItem, aDrivePage } from '../testing/testRecords';
import { DriveSelectionBar } from './DriveSelectionBar';

const items = [
  aDriveItem('1'),
  aDriveItem('2'),
  // The malware scan of this file is not finished, so the file can't be downloaded yet.
  aDriveItem('held', { scan_status: 'pending', can_download: false }),
];

// Both cases select the same three items. With zips, the request contains whatever isn't deleted,
// so "held" stays in. Without zips, it is filtered out, because its `can_download` is false.
it.each([
  [true, ['1', '2', 'held']],
  [false, ['1', '2']],
])(
  'requests files that are still being scanned for malware only in a zip, where the server skips them (zips enabled: %s, requested files: %j)',
  async (zipEnabled, expected) => {
    // The type parameter gives `mock.calls` the arguments of the real method, so the items can be
    // read below without a cast.
    const download = vi.fn<DrivePanelModel['download']>();
    const state = { ...initialDriveState(), selected: items.map(({ id }) => id) };
    const page = aDrivePage(items);
    await pageForTest()(<DriveSelectionBar model={testPanelModel({ state, page, zipEnabled, download })} />);
    await act(async () => document.querySelector('button')?.click());
    // The ids come in the order of the page, which here is also the order of selection.
    expect(download.mock.calls[0]?.[0].map(({ id }) => id)).toEqual(expected);
  },
);

it('doesn’t count a selected file that was deleted meanwhile', async () => {
  // Three ids are selected, but "deleted" matches no item of the page. The two that remain are
  // just enough for the bar to appear.
  const state = { ...initialDriveState(), selected: ['1', '2', 'deleted'] };
  await pageForTest()(<DriveSelectionBar model={testPanelModel({ state, page: aDrivePage(items) })} />);
  expect(document.body.textContent).toContain('2 selected');
});
