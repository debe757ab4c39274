// @vitest-environment jsdom
import 'fake-indexeddb/auto';
import { createElement } from 'react';
import { expect, it, vi } from 'vitest';
import { messageMenuFlags } from '../../conversation/menu/messageMenuFlags';
import { messageActionContext } from '../../conversation/row/messageActionContext';
import { copyDriveLinkAsync } from '../../drive/files/driveItemCommands';
import { aDriveItem } from '../../drive/testing/testRecords';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { openTenantLink } from '../../links/openTenantLink';
import { aMessage } from '../../server/chatAdapters/testRecords';
import { useAppKeys } from '../commands/useAppKeys';

vi.mock('../../foundation/identity/buildKind', () => ({ isDesktopBuild: false }));

it('a browser tab offers to download the file of a message only if the message has a single file', () => {
  const file = { id: 3, name: 'plan.pdf', downloadUrl: 'https://acme.example/3' };
  // Both messages have the same `attachment`. Only the `attachments` list differs, with one file
  // in the first case and two in the second, so the different results must come from that list.
  const offered = [[file], [file, { ...file, id: 4 }]].map((attachments) => {
    const message = aMessage({ id: 'm1', serverId: 77, attachment: file, attachments } as never);
    return messageMenuFlags(messageActionContext(store.getState(), message)).canDownload;
  });
  expect(offered).toEqual([true, false]);
});

it('copying the link of a drive file also works in a browser tab', async () => {
  // jsdom has no clipboard, so the test supplies one that accepts the text at once.
  const writeText = vi.fn(async () => {});
  vi.stubGlobal('navigator', { ...navigator, clipboard: { writeText } });
  await store.dispatch(copyDriveLinkAsync(aDriveItem('1', { url: 'https://acme.example/f/1' })));
  expect(writeText).toHaveBeenCalledWith('https://acme.example/f/1');
});

it('a browser tab leaves the keys that hide and minimise a window to the browser', async () => {
  await pageForTest()(
    createElement(() => {
      // A hook can run only inside a component, so this one exists just to call it.
      useAppKeys();
      return null;
    }),
  );
  // `dispatchEvent` returns false if a listener has called `preventDefault`, so true means that
  // the browser keeps the key. The event must be cancelable, because otherwise the result would be
  // true in any case and the test could not fail.
  const isFree = (key: string) =>
    window.dispatchEvent(
      new KeyboardEvent('keydown', { key, code: `Key${key.toUpperCase()}`, metaKey: true, cancelable: true }),
    );
  expect(['h', 'm'].map(isFree)).toEqual([true, true]);
});

it('a double click on "Join" opens one tab, and opens it before the browser would block it', () => {
  const open = vi.fn();
  vi.stubGlobal('open', open);
  // Neither call is awaited, and the check follows in the same turn. It passes only if `open` is
  // called before the first asynchronous pause of `openTenantLink`.
  for (let click = 0; click < 2; click += 1) void openTenantLink('https://meet.example/1', 't');
  expect(open).toHaveBeenCalledOnce();
});
