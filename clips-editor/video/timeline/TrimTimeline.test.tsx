// @vitest-environment jsdom
import { act, useState } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../../../renderer/foundation/testing/pageForTest';
import type { ClipSegment } from '../segments/clipSegments';
import { moveBoundary } from '../segments/cutBoundaries';
import { TrimTimeline, type TrimTimelineProps } from './TrimTimeline';

/**
 * The callbacks that the timeline has called, with their arguments. Changes of the segments, the selection and the zoom
 * are left out.
 */
let told: unknown[];
/**
 * The selection from the latest render of `Editor`, which tests read instead of recording
 * `onSelectionChange`.
 */
let selection: ClipSegment;

/** A simplified editor. Its video is 60 s long, and its timeline is 600 pixels wide. */
function Editor({ segments: first, ...props }: Partial<TrimTimelineProps>) {
  // The given segments are only the initial value, as are the selection and the zoom below.
  // Drawing the editor again with other ones doesn't change them.
  const [segments, setSegments] = useState(first ?? [{ start: 0, end: 60 }]);
  const [selected, setSelected] = useState(props.selection ?? { start: 10, end: 20 });
  const [zoom, setZoom] = useState(props.zoom ?? null);
  selection = selected;
  // Makes a callback that records its name and arguments: `tell('seek')` called with 30 adds
  // `['seek', 30]`.
  const tell =
    (name: string) =>
    (...values: unknown[]) =>
      void told.push([name, ...values]);
  // The order of the props matters. The test's props follow the defaults to override them, and the
  // state follows the test's props. Otherwise, a `selection` given by a test would replace the
  // state, and the handles could never move.
  return (
    <TrimTimeline
      duration={60}
      currentTime={0}
      thumbnails={[]}
      fps={30}
      peaks={null}
      quietSpans={[]}
      isPlaying={false}
      canUndo={false}
      canKeepSelection
      canRemoveSelection
      disabled={false}
      onSeek={tell('seek')}
      onScrub={tell('scrub')}
      onScrubbingChange={tell('scrubbing')}
      onBoundaryGestureEnd={tell('boundary end')}
      onSelectQuietSpan={tell('quiet')}
      onLaneResize={tell('lane')}
      onTogglePlay={tell('play')}
      onUndo={tell('undo')}
      onKeepSelection={tell('keep')}
      onRemoveSelection={tell('remove')}
      {...props}
      segments={segments}
      selection={selected}
      zoom={zoom}
      onSelectionChange={setSelected}
      onZoomChange={setZoom}
      onBoundaryChange={(ref, time) => setSegments((now) => moveBoundary(now, ref, time, 60))}
    />
  );
}

const named = (name: string) => {
  // Handles and quiet parts are found by their `aria-label`, and buttons without one by their
  // text. The search runs anew on each call, because an edge can disappear and come back as
  // another element.
  const all = [...document.querySelectorAll<HTMLElement>('[role="slider"], button')];
  const found = all.find((element) => (element.getAttribute('aria-label') ?? element.textContent) === name);
  if (!found) throw new Error(`Nothing is called ${name}`);
  return found;
};
/**
 * Tests press on an element but send moves and releases to `window`, so that a drag continues
 * outside the timeline. The event must bubble, because React listens at the root of the page.
 */
const point = (target: EventTarget, type: string, clientX: number) =>
  act(async () => void target.dispatchEvent(new PointerEvent(type, { clientX, bubbles: true, pointerId: 1 })));
const press = (name: string, key: string, shiftKey = false) =>
  act(async () => void named(name).dispatchEvent(new KeyboardEvent('keydown', { key, shiftKey, bubbles: true })));
const click = (name: string) => act(async () => named(name).click());
const status = () => document.querySelector('[role="status"]')?.textContent;

beforeEach(() => {
  told = [];
  // jsdom has no layout and would report a size of 0 for each element. With 600 pixels for 60 s,
  // 10 pixels are one second.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 600, 56));
});

it('a dragged handle follows the pointer even outside the timeline, and keeps its distance from the pointer', async () => {
  await pageForTest()(<Editor />);
  expect(told).toEqual([['lane', { width: 600, height: 56 }]]);
  told = [];
  // The handle for 10 s is at 100 pixels, so the pointer grabs it 6 pixels too far left. That
  // distance is kept: 144 + 6 is 150 pixels, which is 15 s.
  await point(named('Selection start'), 'pointerdown', 94);
  await point(window, 'pointermove', 144);
  expect(selection).toEqual({ start: expect.closeTo(15), end: 20 });
  // This would be 55.6 s, but the start must stay one frame before the end, which is 1/30 s at 30
  // fps. The move after the release must have no effect.
  await point(window, 'pointermove', 550);
  await point(window, 'pointerup', 550);
  await point(window, 'pointermove', 0);
  expect(selection).toEqual({ start: 20 - 1 / 30, end: 20 });
  expect(told).toEqual([
    ['scrubbing', true],
    ['scrub', expect.closeTo(15)],
    ['scrub', 20 - 1 / 30],
    ['scrubbing', false],
  ]);
});

it('the keyboard moves a handle only within the visible range of a zoomed timeline', async () => {
  const draw = pageForTest();
  await draw(<Editor />);
  // With Shift, the arrow key moves the end by a second instead of a frame, from 20 to 19 s.
  // PageUp then adds 10 s.
  await press('Selection end', 'ArrowLeft', true);
  await press('Selection end', 'PageUp');
  expect(selection).toEqual({ start: 10, end: 29 });
  await click('Zoom');
  // Home asks for 0 s, which the handle limits to the start of the visible range.
  await press('Selection start', 'Home');
  // The selection from 10 to 29 s is shown with a fifth of its length on each side, so the visible range starts at 6.2
  // s.
  expect(selection.start).toBeCloseTo(6.2);
});

it('a double click on "Remove selection" removes only one part of the video, and the next key press none', async () => {
  await pageForTest()(<Editor />);
  told = [];
  // A dispatched click doesn't move the focus as a real one does. Without this line, the check of
  // the active element would pass even if the button never gave up its focus.
  named('Remove selection').focus();
  for (const detail of [1, 2]) {
    await act(async () => {
      named('Remove selection').dispatchEvent(new MouseEvent('click', { detail, bubbles: true }));
    });
  }
  expect(told).toEqual([['remove']]);
  expect(document.activeElement).toBe(document.body);
});

it('an edge disappears when the user drags it to the start of the video, and reappears when the user drags it back', async () => {
  await pageForTest()(<Editor segments={[{ start: 10, end: 60 }]} />);
  await point(named('Clip start'), 'pointerdown', 100);
  // The segment now starts at 0, so there is no cut to show an edge for. The drag still goes on,
  // and 50 pixels bring the edge back at 5 s.
  await point(window, 'pointermove', 0);
  expect(document.querySelector('[aria-label="Clip start"]')).toBeNull();
  await point(window, 'pointermove', 50);
  expect(named('Clip start').getAttribute('aria-valuetext')).toBe('00:05:00');
  expect(told).not.toContainEqual(['boundary end']);
  await point(window, 'pointerup', 50);
  expect(told.slice(-2)).toEqual([['scrubbing', false], ['boundary end']]);
});

it('when a key moves an edge to the start of the video, the edge disappears, and the selection handle gets the keyboard focus', async () => {
  await pageForTest()(<Editor segments={[{ start: 10, end: 60 }]} />);
  // The edge needs the focus first, because it is the loss of a focused edge that hands the focus
  // to the selection handle.
  await act(async () => named('Clip start').focus());
  await press('Clip start', 'Home');
  expect(told.at(-1)).toEqual(['boundary end']);
  expect(document.activeElement).toBe(named('Selection start'));
});

it('a save ends the current drag and disables the timeline', async () => {
  const draw = pageForTest();
  const quietSpans = [{ start: 30, end: 32 }];
  // Without peaks, the timeline shows an empty lane instead of the waveform, and there would be no
  // quiet part to click.
  const peaks = [1, 0.5];
  await draw(<Editor quietSpans={quietSpans} peaks={peaks} />);
  const bar = document.querySelector('[data-testid="trim-bar"]') as HTMLElement;
  told = [];
  await point(bar, 'pointerdown', 300);
  // The pointer is still down here, so the last `scrubbing` call comes from disabling the timeline
  // and not from a release.
  await draw(<Editor quietSpans={quietSpans} peaks={peaks} disabled />);
  expect(told).toEqual([
    ['scrubbing', true],
    ['seek', 30],
    ['scrubbing', false],
  ]);
  await point(window, 'pointermove', 400);
  await point(bar, 'pointerdown', 400);
  await press('Selection start', 'Home');
  await click('Select quiet stretch 1 of 1');
  for (const name of ['Preview', 'Zoom', 'Undo', 'Keep selection', 'Remove selection']) await click(name);
  // Still the three calls from before, and the start is still at 10 s, so none of the actions
  // above had an effect.
  expect([told.length, selection.start]).toEqual([3, 10]);
});

it("shows why the timeline can't zoom, until the selection changes or a few seconds have passed", async () => {
  await pageForTest()(<Editor selection={{ start: 0, end: 50 }} />);
  await click('Zoom');
  // Zooming adds a fifth of the selection on each side, so 1.4 times its length must fit into 60
  // s. That allows about 42.86 s, which is 42 s and 25 frames.
  expect(status()).toBe('Selection is too long to zoom into — shorten it to under 00:42:25 first.');
  await press('Selection end', 'ArrowLeft');
  expect(status()).toBe('');
  // Must come before the click, so that the timer that removes the notice is a fake one, which the
  // test can move forward.
  vi.useFakeTimers();
  await click('Zoom');
  expect(status()).not.toBe('');
  await act(async () => vi.advanceTimersByTime(6000));
  vi.useRealTimers();
  expect(status()).toBe('');
});
