// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { appUpdateReducer, onlineChangelogLoaded } from './appUpdateSlice';

// An empty list counts as loaded, because only null means failure. It must survive the second
// action and not become null.
it('keeps the online release notes when loading them again fails', () => {
  const loaded = appUpdateReducer(undefined, onlineChangelogLoaded([]));
  expect(appUpdateReducer(loaded, onlineChangelogLoaded(null)).whatsNew).toMatchObject({
    online: [],
    onlineStatus: 'failed',
  });
});
