// @vitest-environment jsdom
import type { ComponentProps } from 'react';
import { expect, it, vi } from 'vitest';
import { makeAttachmentPreview } from '../../composer/attachments/makeAttachmentPreview';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { FileDropZone } from './FileDropZone';

/**
 * The default props let a drop through, so each test overrides only what it checks. The wrapper's
 * `data-composer` holds the id of the text area, because the zone looks there for the text box to
 * focus.
 */
const drawZone = (props: Partial<ComponentProps<typeof FileDropZone>> = {}) =>
  pageForTest()(
    <div data-composer="text">
      <FileDropZone
        canPost
        isUploading={false}
        allowFileUploads
        multimediaMessageBody={[]}
        addMultimediaMsg={() => {}}
        dialogue={() => {}}
        {...props}
      >
        <p>Messages</p>
      </FileDropZone>
      <textarea id="text" />
    </div>,
  );

/**
 * The drag data is a plain object attached to the event. The event starts at the paragraph inside
 * the zone, so it must bubble to reach the handler.
 */
function drop(files: File[], items: object[] = []) {
  const dataTransfer = { types: ['Files'], files, items };
  const event = Object.assign(new Event('drop', { bubbles: true, cancelable: true }), { dataTransfer });
  document.querySelector('p')?.dispatchEvent(event);
}

it.each([
  ['accepts dragged files', ['Files'], true],
  ['ignores dragged text, which only the composer accepts', ['text/plain', 'text/html'], false],
])('while the user drags something, the conversation %s', async (_what, types, isTaken) => {
  await drawZone();
  const cancelled = ['dragenter', 'dragover', 'drop'].map((type) => {
    const event = new Event(type, { bubbles: true, cancelable: true });
    // The file list is empty, so the `drop` event tests only whether the zone claims the drag and
    // attaches nothing.
    Object.assign(event, { dataTransfer: { types, files: [] } });
    // `dispatchEvent` returns false when a handler called `preventDefault`, so the negated result
    // is true for an event that the zone took.
    return !document.querySelector('p')?.dispatchEvent(event);
  });
  expect(cancelled).toEqual([isTaken, isTaken, isTaken]);
});

it.each([
  ['attaches a dropped file', false, 1],
  ['ignores a dropped folder, although it looks like a file', true, 0],
])('when the user drops something, the conversation %s', async (_what, isDirectory, count) => {
  const add = vi.fn();
  await drawZone({ addMultimediaMsg: add });
  // The file list alone can't reveal a folder: both cases pass the same `File`, and only the
  // entry's `isDirectory` differs.
  drop([new File(['a'], 'plans')], [{ webkitGetAsEntry: () => ({ isDirectory }) }]);
  expect(add).toHaveBeenCalledTimes(count);
});

it('after a drop, the user types in the text box of the conversation that got the file', async () => {
  await drawZone();
  drop([new File(['a'], 'plans')]);
  expect(document.activeElement?.id).toBe('text');
});

it('refuses dropped files in a dialog when the draft would then have more than ten', async () => {
  const [add, dialogue] = [vi.fn(), vi.fn()];
  const file = new File(['a'], 'a');
  // Eight files in the draft and three dropped ones make eleven, one more than the limit. The
  // whole drop is refused, so not even the two that would fit are added.
  const multimediaMessageBody = Array.from({ length: 8 }, () => makeAttachmentPreview(file));
  await drawZone({ multimediaMessageBody, addMultimediaMsg: add, dialogue });
  drop([file, file, file]);
  expect(add).not.toHaveBeenCalled();
  expect(dialogue.mock.lastCall?.[0].message).toBe('You can only upload 10 files at a time.');
});
