// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../../renderer/foundation/testing/pageForTest';
import type { Annotation } from '../../model/annotation';
import { annotationBounds } from '../../model/annotationBoxes';
import type { EditorCommandsRef } from '../../useEditorCommands';
import { VideoEditor } from '../VideoEditor';
import type { VideoSavePayload } from '../videoSavePayload';
import { defaultVideoStyle, newVideoAnnotation } from './newVideoAnnotation';
import { useTypedText } from './useTypedText';
import { annotationShapes, type VideoAnnotation } from './videoAnnotations';

/**
 * The editor fills this ref when it renders. The tests use it to call commands such as undo,
 * without a tool bar or a shortcut.
 */
const commands: EditorCommandsRef = { current: null };
/**
 * jsdom loads no video and so reports no usable duration. The editor falls back to the 9000 ms
 * given here, and the video counts as 9 seconds long.
 */
const given = { videoUrl: 'blob:a', knownDurationMs: 9000, onModeChange() {}, onDirtyChange() {}, onDraft() {} };

/**
 * Texts of the rows in the side panel, the newest annotation first.
 */
const rows = () => [...document.querySelectorAll('aside li')].map((row) => row.textContent);
const undo = () => act(async () => commands.current?.undo?.());
/**
 * Finds tools and style options alike, as both have a label. If nothing matches, no click happens,
 * and the test fails only at a later expectation.
 */
const choose = (tool: string) =>
  act(async () => document.querySelector<HTMLElement>(`[aria-label="${tool}"]`)?.click());

/**
 * Listeners are chosen by the event's type name, so a `MouseEvent` can also stand for pointer
 * events. `buttons: 1` means that the main button is held down.
 */
const pointer = (target: EventTarget, type: string, clientX: number, clientY: number) =>
  act(async () => target.dispatchEvent(new MouseEvent(type, { clientX, clientY, buttons: 1, bubbles: true })));

/**
 * Presses on the surface but moves on the window, where the drag is followed. The pointer isn't
 * released, so a test can act in the middle of a drag. The drawn box is 100 wide and 80 high.
 */
async function startDrawing(x: number, y: number): Promise<void> {
  await pointer(document.querySelector('[class*=surface]') as Element, 'mousedown', x, y);
  await pointer(window, 'pointermove', x + 100, y + 80);
}
async function draw(x: number, y: number): Promise<void> {
  await startDrawing(x, y);
  await pointer(window, 'pointerup', x + 100, y + 80);
}

async function write(text: string): Promise<void> {
  const field = document.querySelector('textarea') as HTMLTextAreaElement;
  await act(async () => {
    // React remembers the last value set on the element and ignores an input event that brings no
    // new one. The setter of the prototype bypasses this memory, so React notices the text.
    Object.getOwnPropertyDescriptor(HTMLTextAreaElement.prototype, 'value')?.set?.call(field, text);
    field.dispatchEvent(new Event('input', { bubbles: true }));
    // Escape ends typing and keeps the text.
    field.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true }));
  });
}

/** Opens a video in an editor with a fixed size, because jsdom has no layout. */
async function openClip(onSave = async (_edit: VideoSavePayload) => {}): Promise<void> {
  // All elements report 640 by 360 pixels, so this is also the size of the video area in which the
  // tests draw.
  vi.spyOn(Element.prototype, 'getBoundingClientRect').mockReturnValue(new DOMRect(0, 0, 640, 360));
  // Without a context, the overlay returns before it draws anything. The tests check the
  // annotations, not pixels.
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  vi.spyOn(HTMLMediaElement.prototype, 'load').mockReturnValue();
  await pageForTest()(<VideoEditor {...given} onSave={onSave} commandsRef={commands} />);
  // Makes the editor look up the duration, which jsdom would not trigger by itself.
  await act(async () => document.querySelector('video')?.dispatchEvent(new Event('loadedmetadata')));
}

// The arrow is already the active tool when the editor opens, so the first click must not turn it
// off. After the second click, a drag adds nothing.
it('a first click on "Arrow" leaves this tool active, and a second one turns it off', async () => {
  await openClip();
  await choose('Arrow');
  await draw(10, 10);
  expect(rows()).toEqual(['Arrow']);
  await choose('Arrow');
  await draw(300, 200);
  expect(rows()).toEqual(['Arrow']);
});

// The undo may take back only the end time 4. If that change were merged with the step that drew
// the second rectangle, this rectangle would disappear too.
it('when the user undoes a typed end time, the annotation remains', async () => {
  const setEnd = async (seconds: string) => {
    const field = document.querySelector('[aria-label^="Visible to"]') as HTMLInputElement;
    await act(async () => {
      Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, seconds);
      field.dispatchEvent(new Event('input', { bubbles: true }));
    });
  };
  await openClip();
  await choose('Rectangle');
  await draw(10, 10);
  await setEnd('5');
  await draw(300, 200);
  await setEnd('4');
  await undo();
  expect(rows()).toEqual(['Rectangle', 'Rectangle']);
});

// The playhead is at 9, the very end. The start moves back to 7, so that the 2 seconds fit into
// the video.
it('an annotation that is drawn at the end of the video is visible for 2 seconds', async () => {
  await openClip();
  const player = document.querySelector('video') as HTMLVideoElement;
  player.currentTime = 9;
  // Changing `currentTime` in jsdom doesn't play anything, so the event that updates the playhead
  // is sent by hand.
  await act(async () => player.dispatchEvent(new Event('timeupdate')));
  await choose('Rectangle');
  await draw(10, 10);
  const times = [...document.querySelectorAll<HTMLInputElement>('input[aria-label^="Visible"]')].map(
    ({ value }) => value,
  );
  expect(times).toEqual(['7', '9']);
});

// One rectangle has been undone before the text box is added. The redo must still bring it back,
// and two undos must then be enough to empty the list, so the empty box leaves no step behind.
it('a new text box that stays empty is removed, and the undo history is the same as before', async () => {
  await openClip();
  await choose('Rectangle');
  await draw(10, 10);
  await draw(300, 200);
  await undo();
  await choose('Text');
  await draw(150, 120);
  // Changes the style while the text is still empty. This must not add an undo step of its own.
  await choose('Thin');
  const field = document.querySelector('textarea');
  await act(async () => field?.dispatchEvent(new KeyboardEvent('keydown', { key: 'Escape', bubbles: true })));
  expect(rows()).toEqual(['Rectangle']);
  await act(async () => commands.current?.redo?.());
  expect(rows()).toEqual(['Rectangle', 'Rectangle']);
  await undo();
  await undo();
  expect(rows()).toEqual([]);
});

// The undo comes between the move and the release of the pointer. It has to end the drag, as the
// later `pointerup` would otherwise complete the comment.
it('after an undo while a comment is being drawn, neither its arrow nor its text remains', async () => {
  await openClip();
  await choose('Comment');
  await startDrawing(10, 10);
  await undo();
  await pointer(window, 'pointerup', 200, 200);
  expect(rows()).toEqual([]);
});

it('a redo is still possible after a click on an annotation, and a typed text is undone together with its box', async () => {
  await openClip();
  await choose('Text');
  await draw(10, 10);
  await write('Look here');
  await choose('Rectangle');
  await draw(300, 200);
  expect(rows()).toEqual(['Rectangle', 'Look here']);
  await undo();
  const surface = document.querySelector('[class*=surface]') as Element;
  // The first point is on an empty spot, the second inside the text box, which reaches from 10 to
  // 110 and from 10 to 90. Neither click moves the pointer, so neither may clear the redo history.
  for (const [x, y] of [
    [500, 20],
    [40, 40],
  ] as const) {
    await pointer(surface, 'mousedown', x, y);
    await pointer(window, 'pointermove', x, y);
    await pointer(window, 'pointerup', x, y);
  }
  await act(async () => commands.current?.redo?.());
  expect(rows()).toEqual(['Rectangle', 'Look here']);
  // Two undos must empty the list: one for the rectangle, and one for the text together with its
  // box.
  await undo();
  await undo();
  expect(rows()).toEqual([]);
});

it('an arrow ends at the edge of the video, and a text box beyond the edge is moved into the video', async () => {
  const onSave = vi.fn(async (_edit: VideoSavePayload) => {});
  await openClip(onSave);
  await draw(600, 300);
  await choose('Text');
  await draw(600, 100);
  await write('Look here');
  await act(async () => commands.current?.save?.());
  const [arrow, text] = onSave.mock.lastCall?.[0].annotations ?? [];
  // The drag goes to 700 and 380, but the video ends at 640 and 360, which leaves 40 by 60.
  expect(arrow).toMatchObject({ x: 600, y: 300, width: 40, height: 60 });
  // The text box would reach from 600 to 700. It keeps its width of 100 and moves left by 60, so
  // that it ends at 640.
  expect(text).toMatchObject({ x: 540, y: 100, width: 100, height: 80 });
});

/**
 * Kept outside the component, so the test can prepare the annotations and read them again after
 * the hook has changed them.
 */
let records: VideoAnnotation[] = [];
let typing: ReturnType<typeof useTypedText>;
/**
 * Runs the text hook without the editor. Of the history actions, only `changeAll` is supplied, and
 * it writes straight to `records` without causing a render.
 */
function TestText() {
  const changeAll = (change: (now: VideoAnnotation[]) => VideoAnnotation[]) => {
    records = change(records);
  };
  typing = useTypedText(records, 360, { changeAll } as Parameters<typeof useTypedText>[2], () => {});
  return null;
}

// The box starts at 330, only 30 pixels above the lower edge at 360. Three lines need more room,
// so the text must move up until it ends exactly at the edge.
it('moves a text up when its last lines would be below the video', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  const point = { x: 0, y: 330 };
  const drawn = { tool: 'text', point, time: 0, duration: 9, style: defaultVideoStyle, records } as const;
  const box = newVideoAnnotation({ ...drawn, edgeColour: String });
  records = [{ ...box, width: 200 }];
  await pageForTest()(<TestText />);
  // Typing starts in its own `act`, so that `typing` comes from the new render when the text is
  // committed.
  await act(async () => typing.typeIn(box.id));
  await act(async () => typing.commitText('one\ntwo\nthree'));
  const [shape] = records.flatMap((record) => annotationShapes(record, 1, 1));
  const { y, height } = annotationBounds(shape as Annotation);
  expect(y + height).toBe(360);
});
