// @vitest-environment jsdom
import { act, type ReactNode } from 'react';
import { expect, it, vi } from 'vitest';
import { ErrorLine } from '../../chats/views/shared/ErrorLine';
import { ListReadFailedNotice } from '../../chats/views/shared/ListReadFailedNotice';
import { navigationSliceActions } from '../../navigation/navigationSlice';
import { LoadFailure } from '../../recorder/LoadFailure';
import { LastUpdateNotice } from '../controls/LastUpdateNotice';
import { ListPlaceholder } from '../controls/ListPlaceholder';
import { store } from '../store/store';
import { pageForTest } from '../testing/pageForTest';

const retry = vi.fn();
/**
 * With `readFailed: 'more'`, the notice must call `onLoadMore` and not `onRetry`, which is why the
 * row below passes `retry` only as `onLoadMore`.
 */
const list = { status: 'ready', readFailed: 'more', loadingMore: false, error: null } as const;

// The number in each row is how often `retry` must have run once the outage is over. It is 0 for
// the list that is still loading.
it.each<[string, number, ReactNode]>([
  ['a failed list is loaded again', 1, <ListPlaceholder key="" state="failed" onRetry={retry} />],
  ['a list that is still loading is not loaded again', 0, <ListPlaceholder key="" state="loading" onRetry={retry} />],
  [
    'the missing rest of a list is loaded again',
    1,
    <ListReadFailedNotice key="" list={list} onRetry={() => {}} onLoadMore={retry} />,
  ],
  ['a failed part of a view is loaded again', 1, <ErrorLine key="" text="" onRetry={retry} />],
  [
    'a list that could not be refreshed is loaded again',
    1,
    <LastUpdateNotice key="" loading={false} error="down" retry={retry} />,
  ],
  ['failed recordings are loaded again', 1, <LoadFailure key="" text="recorder_cloud_error" onRetry={retry} />],
])('after an outage, %s', async (_what, times, face) => {
  const draw = pageForTest();
  const setOnline = (isOnline: boolean) =>
    act(async () => void store.dispatch(navigationSliceActions.setOnlineStatus(isOnline)));
  // All rows share this mock, so calls from the row before would be counted too.
  retry.mockClear();
  // The outage has to start before the view is drawn. The view then first renders as unreachable,
  // and going online is the change from false to true that triggers the retry.
  await setOnline(false);
  await draw(face);
  // Drawing a failed view during the outage must not retry by itself.
  expect(retry).not.toHaveBeenCalled();
  await setOnline(true);
  expect(retry).toHaveBeenCalledTimes(times);
});
