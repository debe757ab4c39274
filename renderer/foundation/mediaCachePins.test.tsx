// @vitest-environment jsdom
import { act } from 'react';
import { createRoot } from 'react-dom/client';
import { expect, it, vi } from 'vitest';
import { isMediaKeyPinned, usePinnedMediaKey } from './mediaCachePins';

/**
 * It draws nothing, because only the hook's effect counts: it adds a pin on mount and takes it
 * back on unmount or when the key changes.
 */
function CachedImage({ of }: { of: string }) {
  usePinnedMediaKey(of);
  return null;
}

it('an image stays pinned in the cache until the last component that shows it is removed', async () => {
  vi.stubGlobal('IS_REACT_ACT_ENVIRONMENT', true);
  const root = createRoot(document.createElement('div'));
  const show = async (first = '', second = '') => {
    await act(async () =>
      root.render(
        <>
          <CachedImage of={first} />
          <CachedImage of={second} />
        </>,
      ),
    );
    // An empty key is never pinned, so a missing argument stands for a component without an image.
    return ['ann', 'ben', ''].filter(isMediaKeyPinned);
  };
  expect(await show('ann', 'ann')).toEqual(['ann']);
  // The count for `ann` falls from 2 to 1, which still pins it.
  expect(await show('ann')).toEqual(['ann']);
  expect(await show('ben')).toEqual(['ben']);
  expect(await show()).toEqual([]);
});
