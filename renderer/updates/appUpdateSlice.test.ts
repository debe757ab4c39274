// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { appUpdateReducer, onlineChangelogLoaded } from './appUpdateSlice';

it('keeps the online notes when a later load fails', () => {
  const loaded = appUpdateReducer(undefined, onlineChangelogLoaded([]));
  expect(appUpdateReducer(loaded, onlineChangelogLoaded(null)).whatsNew).toMatchObject({
    online: [],
    onlineStatus: 'failed',
  });
});
