// @vitest-environment jsdom
import { act, type MouseEvent } from 'react';
import { beforeEach, expect, it, vi } from 'vitest';
import { pageForTest } from '../../renderer/foundation/testing/pageForTest';
import type { AnnotationOp, TextAnnotation } from '../model/annotation';
import { annotationBounds } from '../model/annotationBoxes';
import type { EditorTool } from '../model/toolBar';
import { defaultDrawingSettings } from './useDrawingSettings';
import { type ImageDocument, toAnnotationOp } from './useImageDocument';
import { type ImageGestures, useImageGestures } from './useImageGestures';
import { useImageKeys } from './useImageKeys';
import { type TextBoxControl, useTextBox } from './useTextBox';

/**
 * Called with the name of the action that a key press triggers, or with the text annotation that a double click opens.
 */
const done = vi.fn();
beforeEach(() => done.mockClear());

/**
 * Mounts the keyboard hook with actions that report their own names. Something is selected, and no
 * crop, typing, copying or saving is in progress.
 */
function Keys() {
  useImageKeys({
    isCropping: false,
    isTyping: false,
    hasSelection: true,
    isCopying: false,
    isSaving: false,
    applyCrop: () => done('crop'),
    cancelCrop: () => done('cancel'),
    deleteSelection: () => done('delete'),
    copy: () => done('copy'),
    save: () => done('save'),
    saveToRecorder: () => done('copy link'),
    undo: () => done('undo'),
    redo: () => done('redo'),
  });
  return null;
}

it.each([
  ['s', false, 'save'],
  ['S', true, 'copy link'],
  ['c', false, 'copy'],
  ['C', true, null],
  ['Z', true, 'redo'],
  // The key Z of a Greek keyboard.
  ['ζ', false, 'undo'],
])('pressing Ctrl+%s (with Shift: %s) triggers: %s', async (key, shiftKey, expected) => {
  await pageForTest()(<Keys />);
  // The Greek key yields a different letter, so this row also supplies the code of the physical
  // key. The other rows leave the code empty and have to be recognised by the letter alone.
  const code = key === 'ζ' ? 'KeyZ' : '';
  // Dispatched on the window itself, so a listener on an element inside the page wouldn't receive
  // it.
  window.dispatchEvent(new KeyboardEvent('keydown', { key, code, ctrlKey: true, shiftKey }));
  // Compares the whole list of calls, so a key press that triggers two actions fails as well.
  expect(done.mock.calls).toEqual(expected ? [[expected]] : []);
});

/**
 * Replaced on each render of TestEditor. Tests must read the handlers from it anew after each
 * event, because older ones belong to an earlier render.
 */
let gestures: ImageGestures;
/** A wide text that is rotated by 90°, so it is displayed as a tall, narrow box with its centre at 200, 110. */
const text: TextAnnotation = {
  id: 't',
  kind: 'text',
  x: 100,
  y: 100,
  width: 200,
  height: 20,
  rotation: 90,
  text: 'a',
  color: '',
  fontSize: 8,
};

const document = {
  ops: [toAnnotationOp(text)],
  base: { height: 400 },
  // Runs the updater on an empty list and reports the first operation it returns. That way, a test
  // sees the annotation that would be added without needing a real document.
  change: (add: (ops: AnnotationOp[]) => AnnotationOp[]) => done(add([])[0]),
} as unknown as ImageDocument;

function TestEditor({ tool = 'select' }: { tool?: EditorTool }) {
  gestures = useImageGestures({
    document,
    size: { width: 400, height: 400 },
    tool,
    settings: defaultDrawingSettings,
    changeSettings() {},
    selection: [],
    select() {},
    markScale: 1,
    viewScale: 1,
    // Mouse coordinates equal image coordinates here, so the numbers in the events can be read as
    // positions in the image.
    toImagePoint: ({ clientX: x, clientY: y }) => ({ x, y }),
    openNewText() {},
    openText: done,
  });
  return null;
}

it('opens a rotated text when the user double-clicks its displayed position', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  await pageForTest()(<TestEditor />);
  const clickAt = (clientX: number, clientY: number) =>
    gestures.handlers.onDoubleClick({ clientX, clientY } as MouseEvent);
  // The text is stored as 200 wide and 20 high, but is displayed from about 190 to 210 across and
  // 10 to 210 down. This point is in the stored box and outside the displayed one.
  clickAt(110, 110);
  expect(done).not.toHaveBeenCalled();
  // The reverse case: y = 190 is far below the stored box, which ends at 120, but within the
  // displayed one.
  clickAt(200, 190);
  expect(done).toHaveBeenCalledOnce();
});

it('an arrow ends at the edge of the image when the user draws beyond it', async () => {
  await pageForTest()(<TestEditor tool="arrow" />);
  const at = (clientX: number, clientY: number) => ({ button: 0, clientX, clientY }) as MouseEvent;
  await act(async () => gestures.handlers.onMouseDown(at(20, 20)));
  // Leaving the image finishes the arrow without a mouse-up event. Its x is limited from 430 to
  // the image's width of 400, while y stays at 60.
  await act(async () => gestures.handlers.onMouseLeave(at(430, 60)));
  expect(done).toHaveBeenCalledWith({
    type: 'annotation',
    annotation: expect.objectContaining({ to: { x: 400, y: 60 } }),
  });
});

it('a shape begins at the edge of the image when the user starts to draw beside it', async () => {
  await pageForTest()(<TestEditor tool="rect" />);
  // Serves as both target and currentTarget, so the event looks like a press on the area itself
  // and not on a child.
  const area = {};
  const at = (clientX: number, clientY: number) =>
    ({ button: 0, buttons: 1, clientX, clientY, target: area, currentTarget: area }) as MouseEvent;
  // The start at x = -10 is limited to 0, and y stays at 30. The point where the pointer enters,
  // 2, 35, must not replace this start. Releasing at 100, 80 then gives a box of 100 by 50.
  await act(async () => gestures.pressBeside(at(-10, 30)));
  await act(async () => gestures.handlers.onMouseEnter(at(2, 35)));
  await act(async () => gestures.handlers.onMouseUp(at(100, 80)));
  expect(done).toHaveBeenCalledWith({
    type: 'annotation',
    annotation: expect.objectContaining({ x: 0, y: 30, width: 100, height: 50 }),
  });
});

let typing: TextBoxControl;
function TestText() {
  typing = useTextBox(document, defaultDrawingSettings, 1, () => {});
  return null;
}

it('moves a text up when its last lines would be below the image', async () => {
  vi.spyOn(HTMLCanvasElement.prototype, 'getContext').mockReturnValue(null);
  await pageForTest()(<TestText />);
  // The empty box ends at 390, just above the image's bottom edge at 400, so three lines of text
  // don't fit below its top.
  await act(async () => typing.openNew({ x: 0, y: 350, width: 200, height: 40 }));
  await act(async () => typing.commit('one\ntwo\nthree'));
  // commit reports through the change function of the document stub, so the finished text is the
  // argument of the last call.
  const [{ annotation }] = done.mock.lastCall as [{ annotation: TextAnnotation }];
  expect(annotation.y + annotationBounds(annotation).height).toBe(400);
});
