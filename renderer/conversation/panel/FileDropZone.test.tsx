// @vitest-environment jsdom
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { FileDropZone } from './FileDropZone';

const drawZone = (addMultimediaMsg = () => {}) =>
  pageForTest()(
    <FileDropZone
      canPost
      isUploading={false}
      allowFileUploads
      multimediaMessageBody={[]}
      addMultimediaMsg={addMultimediaMsg}
      dialogue={() => {}}
    >
      <p>Messages</p>
    </FileDropZone>,
  );

it.each([
  ['accepts dragged files', ['Files'], true],
  ['ignores dragged text, which only the composer accepts', ['text/plain', 'text/html'], false],
])('while the user drags something, the conversation %s', async (_what, types, isTaken) => {
  await drawZone();
  const cancelled = ['dragenter', 'dragover', 'drop'].map((type) => {
    const event = new Event(type, { bubbles: true, cancelable: true });
    Object.assign(event, { dataTransfer: { types, files: [] } });
    return !document.querySelector('p')?.dispatchEvent(event);
  });
  expect(cancelled).toEqual([isTaken, isTaken, isTaken]);
});

it.each([
  ['attaches a dropped file', false, 1],
  ['ignores a dropped folder, although it looks like a file', true, 0],
])('when the user drops something, the conversation %s', async (_what, isDirectory, count) => {
  const add = vi.fn();
  await drawZone(add);
  const items = [{ webkitGetAsEntry: () => ({ isDirectory }) }];
  const dataTransfer = { types: ['Files'], files: [new File(['a'], 'plans')], items };
  const event = Object.assign(new Event('drop', { bubbles: true, cancelable: true }), { dataTransfer });
  document.querySelector('p')?.dispatchEvent(event);
  expect(add).toHaveBeenCalledTimes(count);
});
