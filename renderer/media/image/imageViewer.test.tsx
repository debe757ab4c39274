// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { store } from '../../foundation/store/store';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { toggleImageViewerModal } from '../../modals/imageViewerModal';
import { ImageViewerModalContainer } from './ImageViewerModalContainer';

/**
 * Reads the store at each call, so a check after an event sees the new state.
 */
const viewer = () => store.getState().modals.imageViewerModal;
/**
 * The event has to bubble, because the gallery listens on the window. `act` lets React finish its
 * updates before the next check.
 */
const press = (key: string, target: EventTarget = document.body) =>
  act(async () => void target.dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
/**
 * Finds a button by its translated label. If there is none, nothing is clicked, and the
 * expectation that follows has to notice it.
 */
const click = (label: string) =>
  act(async () => document.querySelector<HTMLElement>(`[aria-label="${label}"]`)?.click());
const transform = () => document.querySelector<HTMLElement>('img')?.style.transform;

it('arrow keys switch between the images of a message and reset the zoom', async () => {
  const gallery = ['a', 'b'].map((id) => ({ id, url: `blob:${id}`, cacheKey: '', downloadFile: { name: id } }));
  store.dispatch(toggleImageViewerModal(true, 'blob:a', 'a', '', gallery, 0));
  await pageForTest()(<ImageViewerModalContainer />);
  // The first image is shown, so a step back would lead to index -1 and is ignored.
  await press('ArrowLeft');
  expect(viewer().galleryIndex).toBe(0);
  await click('Zoom in');
  // The largest scale is 2 here, so one step of 0.25 gives 1.25 ** log2(2) = 1.25.
  expect(transform()).toContain('scale(1.25)');
  // With the zoom slider as the target, the key must leave the image as it is.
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

it('an image that was dragged to the side stays in sight when it is made smaller', async () => {
  store.dispatch(toggleImageViewerModal(true, 'blob:c', 'c'));
  await pageForTest()(<ImageViewerModalContainer />);
  // Four steps of 0.25 reach the full zoom, with a scale of 2.
  for (let times = 4; times > 0; times -= 1) await click('Zoom in');
  const image = document.querySelector('img') as HTMLElement;
  // jsdom has neither a layout nor pointer capture, so the image gets both here. A width of 1600
  // allows a drag of up to 800 pixels to each side.
  Object.assign(image, { setPointerCapture() {}, getBoundingClientRect: () => ({ width: 1600, height: 900 }) });
  // React chooses the handler by the type of the event, so a mouse event with the name of a
  // pointer event reaches the drag handlers and brings its `clientX` along.
  const point = (type: string, clientX: number) =>
    act(async () => void image.dispatchEvent(new MouseEvent(type, { clientX, bubbles: true })));
  await point('pointerdown', 0);
  // Exactly half of the width, the farthest position that is still accepted.
  await point('pointermove', 800);
  await point('pointerup', 800);
  expect(transform()).toBe('translate3d(800px, 0px, 0) scale(2)');
  // Two steps back lower the scale from 2 to 1.5. The offset shrinks by the same ratio: 800 * 1.5
  // / 2 = 600.
  for (let times = 2; times > 0; times -= 1) await click('Zoom out');
  expect(transform()).toBe('translate3d(600px, 0px, 0) scale(1.5)');
});

it('a long screenshot can be zoomed to its own size in small steps', async () => {
  store.dispatch(toggleImageViewerModal(true, 'blob:d', 'd'));
  await pageForTest()(<ImageViewerModalContainer />);
  const image = document.querySelector('img') as HTMLElement;
  // The image is 1080 pixels wide but displayed at 135, so its own size is 1080 / 135 = 8 times
  // the fitted one. The load event below makes the viewer measure this.
  Object.defineProperties(image, { naturalWidth: { value: 1080 }, clientWidth: { value: 135 } });
  await act(async () => void image.dispatchEvent(new Event('load')));
  await click('Zoom in');
  // The first step gives 1.25 ** log2(8) = 1.25 ** 3 = 1.953125, where equal steps would already
  // give 2.75.
  expect(transform()).toContain('scale(1.953125)');
  for (let times = 3; times > 0; times -= 1) await click('Zoom in');
  expect(transform()).toContain('scale(8)');
});
