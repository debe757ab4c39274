// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { toggleImageViewerModal } from '../../modals/imageViewerModal';
import { ImageViewerModalContainer } from './ImageViewerModalContainer';

const viewer = () => store.getState().modals.imageViewerModal;
const press = (key: string, target: EventTarget = document.body) =>
  act(async () => void target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
const click = (label: string) =>
  act(async () => document.querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click());
const transform = () => document.querySelector<HTMLElement>('img')?.style.transform;

it('arrow keys switch between the images of a message and reset the zoom', async () => {
  const gallery = ['a', 'b'].map((id) => ({ id, url: `blob:${id}`, cacheKey: '', downloadFile: { name: id } }));
  store.dispatch(toggleImageViewerModal(true, 'blob:a', 'a', '', gallery, 0));
  await pageForTest()(<ImageViewerModalContainer />);
  await press('ArrowLeft');
  expect(viewer().galleryIndex).toBe(0);
  await click('Zoom in');
  expect(transform()).toContain('scale(1.25)');
  await press('ArrowRight', document.querySelector('input') as HTMLElement);
  expect(viewer().galleryIndex).toBe(0);
  await press('ArrowRight');
  expect([document.querySelector('img')?.getAttribute('src'), transform()]).toEqual([
    'blob:b',
    expect.stringContaining('scale(1)'),
  ]);
  await press('Escape');
  expect(viewer().isOpenImageViewerModal).toBe(false);
});
