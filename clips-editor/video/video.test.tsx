// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../renderer/foundation/testing/pageForTest';
import type { EditorCommandsRef } from '../useEditorCommands';
import type { VideoAnnotation } from './annotations/videoAnnotations';
import { fitDisplaySize } from './fitDisplaySize';
import { useVideoDocument } from './useVideoDocument';
import { VideoEditor } from './VideoEditor';

type VideoDocument = ReturnType<typeof useVideoDocument>;

/**
 * Editor assigns this again on each render, so it holds the result of the most recent one.
 */
let latest: VideoDocument;

/**
 * Reads the variable at the moment of the call. A result kept in a local constant would still show
 * the state, and hold the functions, from before the last act().
 */
const now = () => latest;

/**
 * Runs the hook inside a component, as React requires, and hands its result to the tests. The 10
 * is the duration, so the document starts with one segment from 0 to 10.
 */
function Editor() {
  latest = useVideoDocument(10);
  return null;
}

/**
 * Ends at 2, before the part from 4 to 6 that the first test keeps, so that cut removes it. The
 * cast allows the note to omit the fields that these tests don't need.
 */
const note = { id: 'a', type: 'blur', startTime: 0, endTime: 2 } as VideoAnnotation;

it('undoing a cut restores the annotations that the cut had removed', async () => {
  await pageForTest()(<Editor />);
  expect(now()).toMatchObject({ segments: [{ start: 0, end: 10 }], selection: { start: 0, end: 10 }, isDirty: false });
  // Each action has its own act(), so React renders in between and the next now() returns
  // functions that know the new state.
  await act(async () => now().annotationSteps.change(() => [note]));
  await act(async () => now().setSelection({ start: 4, end: 6 }));
  await act(async () => now().keep());
  expect(now()).toMatchObject({ segments: [{ start: 4, end: 6 }], annotations: [], isDirty: true, canKeep: false });
  // One undo must bring back both the segment and the note, so the cut and the removal of the note
  // have to be a single step in the history.
  await act(async () => void now().undo());
  expect(now()).toMatchObject({ segments: [{ start: 0, end: 10 }], annotations: [note] });
  // The second undo takes back the adding of the note. The document then equals the original, so
  // it no longer counts as changed, although a redo is possible.
  await act(async () => void now().undo());
  expect(now()).toMatchObject({ annotations: [], canUndo: false, canRedo: true, isDirty: false });
});

it('dragging an edge adds one undo step, but none if the edge is dragged back to where it was', async () => {
  await pageForTest()(<Editor />);
  const boundary = { segmentIndex: 0, edge: 'start' } as const;
  // Imitates a drag: one change per pointer position, with a render after each, and then the end
  // of the gesture, which decides whether there is an undo step.
  const drag = async (...times: number[]) => {
    for (const time of times) await act(async () => now().changeBoundary(boundary, time));
    await act(async () => now().endBoundaryGesture());
  };
  // The edge passes 1 and 2 but ends at 0, where it began, so there is nothing to undo.
  await drag(1, 2, 0);
  expect(now()).toMatchObject({ canUndo: false });
  // Three changes must become one step: a single undo leads from 3 straight back to 0, and no
  // further undo is left.
  await drag(1, 2, 3);
  expect(now().segments).toEqual([{ start: 3, end: 10 }]);
  await act(async () => void now().undo());
  expect(now()).toMatchObject({ segments: [{ start: 0, end: 10 }], canUndo: false });
});

it('a video is displayed as large as the window allows, but never enlarged beyond its resolution', () => {
  const video = { width: 1920, height: 1080 };
  // The height of 540 exceeds the given 300, so with false the height sets no limit. In the next
  // case, with true, it does: 302 - 32 = 270, and the width follows as 480. The width here keeps
  // the same margin: 992 - 32 = 960.
  expect(fitDisplaySize(video, { width: 992, height: 300 }, false, 1)).toEqual({ width: 960, height: 540 });
  expect(fitDisplaySize(video, { width: 992, height: 302 }, true, 1)).toEqual({ width: 480, height: 270 });
  // There is room for far more, but the last argument divides the resolution: 1920 / 2 = 960 and
  // 1080 / 2 = 540.
  expect(fitDisplaySize(video, { width: 5000, height: 5000 }, true, 2)).toEqual({ width: 960, height: 540 });
  expect(fitDisplaySize({ width: 0, height: 0 }, null, true, 1)).toBeNull();
});

// The number is the count of annotations listed at the end: 1 if the key brought back the cleared
// note, 0 if it did nothing.
it.each<[string, KeyboardEventInit, number]>([
  ['Ctrl+Z', { key: 'z', ctrlKey: true }, 1],
  ['Z without Ctrl', { key: 'z' }, 0],
  ['Ctrl+B', { key: 'b', ctrlKey: true }, 0],
])('undoes the last step only with Ctrl+Z, tested key: %s', async (_keys, keys, left) => {
  // Starts as null and is filled by the editor when it renders, which is why the commands are
  // called with optional chaining. The rows that expect 0 would fail if clearing had not happened.
  const commands: EditorCommandsRef = { current: null };
  const given = { videoUrl: 'blob:a', onModeChange() {}, onDirtyChange() {}, onDraft() {}, onSave: async () => {} };
  const draft = { segments: [{ start: 0, end: 4.2 }], annotations: [note], size: null };
  await pageForTest()(<VideoEditor {...given} draft={draft} commandsRef={commands} />);
  await act(async () => commands.current?.['clear-annotations']?.());
  // Sent to the window, not to an element, so the shortcut must work without any focus inside the
  // editor.
  await act(async () => dispatchEvent(new KeyboardEvent('keydown', keys)));
  expect(document.querySelectorAll('aside li')).toHaveLength(left);
});

it('Ctrl+S saves the video, and Ctrl+Shift+S copies its link', async () => {
  const saved: string[] = [];
  const given = { videoUrl: 'blob:a', onModeChange() {}, onDirtyChange() {}, onDraft() {} };
  // Makes a callback that notes its name when called. The void drops the number that push()
  // returns, because the callbacks must resolve to nothing.
  const saving = (name: string) => async () => void saved.push(name);
  await pageForTest()(
    <VideoEditor
      {...given}
      onSave={saving('save')}
      onSaveToRecorder={saving('link')}
      commandsRef={{ current: null }}
    />,
  );
  await act(async () => dispatchEvent(new KeyboardEvent('keydown', { key: 's', ctrlKey: true })));
  // With Shift held, the browser reports the capital letter as the key, so the shortcut must be
  // recognized from "S" as well as from "s".
  await act(async () => dispatchEvent(new KeyboardEvent('keydown', { key: 'S', ctrlKey: true, shiftKey: true })));
  // Comparing the whole list also proves that Ctrl+Shift+S does not trigger the ordinary save in
  // addition.
  expect(saved).toEqual(['save', 'link']);
});

it('shows an annotation that the user selects in the list, although the player rounds its start time', async () => {
  const given = { videoUrl: 'blob:a', knownDurationMs: 4200, onModeChange() {}, onDirtyChange() {}, onDraft() {} };
  // The player will report 2, which is slightly less than 2.0000004. An exact comparison would
  // therefore treat the selected annotation as not yet visible.
  const late = { ...note, startTime: 2.0000004, endTime: 4 };
  const draft = { segments: [{ start: 0, end: 4.2 }], annotations: [late], size: null };
  await pageForTest()(<VideoEditor {...given} draft={draft} onSave={async () => {}} commandsRef={{ current: null }} />);
  // A list entry contains an element with the role "img" while its annotation is not visible at
  // the current time. At first the player is at 0, so the note is hidden.
  const isHidden = () => document.querySelector('aside li [role=img]') !== null;
  expect(isHidden()).toBe(true);
  await act(async () => document.querySelector<HTMLElement>('aside li button')?.click());
  const player = document.querySelector('video') as HTMLVideoElement;
  // Fixes the time at the rounded value, whatever the click had set. It must come after the click,
  // because the property is then read-only and an assignment to it would throw.
  Object.defineProperty(player, 'currentTime', { value: 2 });
  // jsdom plays no media, so the event that reports a new time has to be sent by hand.
  await act(async () => player.dispatchEvent(new Event('timeupdate')));
  expect(isHidden()).toBe(false);
});

it('after the end was cut off, annotating begins at the start, because annotations at the end are not visible', async () => {
  const given = { videoUrl: 'blob:a', onModeChange() {}, onDirtyChange() {}, onDraft() {}, onSave: async () => {} };
  // The kept part starts at 1 rather than 0, so the test can tell a jump to its start from a jump
  // to the start of the file.
  const draft = { segments: [{ start: 1, end: 4 }], annotations: [], size: null };
  await pageForTest()(<VideoEditor {...given} mode="trim" draft={draft} commandsRef={{ current: null }} />);
  const player = document.querySelector('video') as HTMLVideoElement;
  // The video player rounds times, so it can stop slightly before the end.
  player.currentTime = 3.999999;
  await act(async () => player.dispatchEvent(new Event('timeupdate')));
  const buttons = [...document.querySelectorAll('button')];
  await act(async () => buttons.find((button) => button.textContent === 'Annotate')?.click());
  // 3.999999 is below the end time of 4 but must count as the end, or the player would stay there.
  expect(player.currentTime).toBe(1);
});

it('during a save, the user cannot draw on the video and sees the estimated duration', async () => {
  // Replaced by the resolver of the promise once onSave is called, so the test decides how long
  // the save lasts.
  let finish = () => {};
  const onSave = vi.fn(
    () =>
      new Promise<void>((resolve) => {
        finish = resolve;
      }),
  );
  const commands: EditorCommandsRef = { current: null };
  const given = { videoUrl: 'blob:a', knownDurationMs: 4200, onModeChange() {}, onDirtyChange() {}, onDraft() {} };
  const draft = { segments: [{ start: 0, end: 4.2 }], annotations: [note], size: null };
  await pageForTest()(
    <VideoEditor {...given} draft={draft} onSave={onSave} savePhase="reencoding" commandsRef={commands} />,
  );
  await act(async () => commands.current?.save?.());
  // closest() also considers the video itself, so the lock is found on the video or on any element
  // around it.
  const isLocked = () => document.querySelector('video')?.closest('[inert]') !== null;
  expect([isLocked(), document.querySelector('[role=status]')?.textContent]).toEqual([
    true,
    expect.stringContaining('(about 5s)'),
  ]);
  // During a save, the commands of the app's menu must do nothing.
  await act(async () => commands.current?.['clear-annotations']?.());
  await act(async () => commands.current?.undo?.());
  // Resolves the pending save. The lock must then disappear, with the annotation still in the
  // list.
  await act(async () => finish());
  expect([isLocked(), document.querySelectorAll('aside li').length]).toEqual([false, 1]);
});
