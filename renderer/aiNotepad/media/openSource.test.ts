// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { store } from '../../foundation/store/store';
import * as browser from '../../foundation/utils/openInBrowser';
import { meetingUpserted } from '../aiNotepadSlice';
import { aNote } from '../testRecords';
import { openSourceMediaAsync } from './openSource';

// The first URL gets the extra parameter. The second is signed, and its signature covers the
// query, so an added parameter would make it invalid. It has to be opened unchanged.
it.each([
  ['https://acme.example/a.pdf?id=1', 'https://acme.example/a.pdf?id=1&disposition=attachment'],
  ['https://files.example/a.pdf?X-Amz-Signature=1', 'https://files.example/a.pdf?X-Amz-Signature=1'],
])('downloads the document of a note from %s', async (url, opened) => {
  // The reset removes calls from the previous case, which would break the check for exactly one
  // call.
  const open = vi.spyOn(browser, 'openInBrowser').mockReset().mockResolvedValue(undefined);
  store.dispatch(meetingUpserted(aNote(5, { recording: { url } })));
  await store.dispatch(openSourceMediaAsync(5, { download: true }));
  expect(open).toHaveBeenCalledExactlyOnceWith(opened);
});
