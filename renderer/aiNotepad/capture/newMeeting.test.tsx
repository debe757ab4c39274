// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { NewMeetingDialog } from './NewMeetingDialog';
import { PasteTranscriptDialog } from './PasteTranscriptDialog';
import { QuickMeetingNoteDialog } from './QuickMeetingNoteDialog';

const dialog = () => document.querySelector('[role=dialog]') as HTMLElement;
/**
 * Compares the whole text, so a button whose label merely contains the name isn't found.
 */
const button = (name: string) =>
  [...document.querySelectorAll('button')].find(({ textContent }) => textContent === name) as HTMLButtonElement;
/**
 * Finds the input through its label, as a user would. The start of the label is enough, because a
 * label can have more text after it, such as the asterisk of a required field.
 */
const field = (label: string) => {
  const id = [...document.querySelectorAll('label')].find(({ textContent }) => textContent?.startsWith(label))?.htmlFor;
  return document.getElementById(id ?? '') as HTMLInputElement;
};

async function choose(file: File): Promise<void> {
  const input = document.querySelector('input[type=file]') as HTMLInputElement;
  // A script can't assign a plain array to `files`, so the property is redefined on the element.
  // It must be configurable, because one test chooses several files in turn.
  Object.defineProperty(input, 'files', { configurable: true, value: [file] });
  await act(async () => input.dispatchEvent(new Event('change', { bubbles: true })));
}
async function type(label: string, text: string): Promise<void> {
  const input = field(label);
  await act(async () => {
    // React puts its own `value` setter on the element to notice changes. Assigning directly would
    // make React believe that it already knows the text and ignore the event. The setter of the
    // prototype avoids this, and it is looked up on the element itself so that it fits both inputs
    // and text areas.
    Object.getOwnPropertyDescriptor(Object.getPrototypeOf(input), 'value')?.set?.call(input, text);
    input.dispatchEvent(new Event('input', { bubbles: true }));
  });
}
async function chooseText(): Promise<void> {
  // jsdom lacks this function, and Mantine calls it for the selected option.
  Element.prototype.scrollIntoView ??= () => {};
  await act(async () => field('Source Type').click());
  const option = [...document.querySelectorAll<HTMLElement>('[role=option]')].find(
    (one) => one.textContent === 'Plain Text',
  );
  await act(async () => option?.click());
}

function drawn() {
  const handlers = { onUploadFile: vi.fn(), onTranscribeText: vi.fn(), onPasteDismiss: vi.fn(), onClose: vi.fn() };
  const draw = pageForTest();
  // `fields` comes last and can override the defaults. Calling `show` again passes new props, as
  // the parent would.
  const show = (fields: object = {}) =>
    draw(<NewMeetingDialog isOpen maxUploadSizeMb={1} defaultNotebookId={3} {...handlers} {...fields} />);
  return { ...handlers, show };
}

it('uploads only files that the server supports', async () => {
  const { show, onUploadFile, onClose } = drawn();
  await show({ notebooks: [{ id: 3, title: 'Ideas' }] });
  // The name always ends in .mp3, so a refusal for `audio/aac` shows that the reported type
  // decides and not the extension.
  const sound = (size: number, type = 'audio/mpeg') => new File([new Uint8Array(size)], 'talk.mp3', { type });
  await choose(sound(4, 'audio/aac'));
  expect(dialog().textContent).toContain("This file type isn't supported");
  const input = document.querySelector('input[type=file]') as HTMLInputElement;
  // A browser sends no change event if the same file is chosen again while the input still holds
  // it. The form therefore has to empty the value on each click.
  const setValue = vi.spyOn(input, 'value', 'set');
  await act(async () => input.click());
  expect(setValue, 'the same file can be chosen again').toHaveBeenCalledWith('');
  // The limit of 1 MB means 1,048,576 bytes. One byte more is refused, and exactly this size is
  // accepted below.
  await choose(sound(1024 * 1024 + 1));
  expect(dialog().textContent).toContain('File too large — maximum 1 MB.');
  expect(button('Create note').disabled).toBe(true);
  const file = sound(1024 * 1024);
  await choose(file);
  await type('Meeting Date', '');
  await type('Note title', ' Talk ');
  await act(async () => button('Create note').click());
  // The title arrives trimmed, the cleared date is left out, and the default notebook 3 arrives as
  // a string.
  expect(onUploadFile).toHaveBeenCalledExactlyOnceWith(file, { sourceType: 'audio', title: 'Talk', notebookId: '3' });
  expect(onClose).toHaveBeenCalledOnce();
});

it('the form for a new note keeps the typed text until the note has been created', async () => {
  const { show, onTranscribeText, onClose } = drawn();
  await show();
  await chooseText();
  // One character above `maxNoteTextChars`.
  await type('Content', 'x'.repeat(100_001));
  expect([button('Create note').disabled, dialog().textContent?.includes('maximum 100,000')]).toEqual([true, true]);
  await type('Content', 'Ana: Hello');
  // Clicks the close button in the header. As the form holds text, it has to ask first instead of
  // calling `onClose`.
  await act(async () => dialog().querySelector<HTMLElement>('header button')?.click());
  expect(onClose).not.toHaveBeenCalled();
  await act(async () => button('Keep editing').click());
  await act(async () => button('Create note').click());
  expect(onTranscribeText.mock.calls[0]?.[0]).toBe('Ana: Hello');
  // The phases come from the parent, so the test plays them through with props. After `failed`,
  // the form stays open with its text.
  await show({ pastePhase: 'submitting' });
  await show({ pastePhase: 'failed', pasteRejectionReason: 'title' });
  expect(document.querySelector('[role=alert]')?.textContent).toContain('up to 500 characters');
  expect([field('Content').value, onClose.mock.calls.length]).toEqual(['Ana: Hello', 0]);
  await show({ pastePhase: 'submitting' });
  // The change from `submitting` to `idle` means that the note was created, and only then does the
  // form close by itself.
  await show({ pastePhase: 'idle' });
  expect(onClose).toHaveBeenCalledOnce();
});

const asked = { phase: 'idle' as const, onSubmit() {}, onClose() {} };
it.each([
  [
    'Content',
    <NewMeetingDialog
      key="new"
      isOpen
      onUploadFile={() => {}}
      onTranscribeText={() => {}}
      onPasteDismiss={() => {}}
      onClose={() => {}}
    />,
  ],
  ['Transcript', <PasteTranscriptDialog key="paste" isOpen {...asked} />],
  ['Quick notes', <QuickMeetingNoteDialog key="quick" isOpen {...asked} />],
])('keeps the text in “%s” after a restart until the user closes the form', async (label, form) => {
  const draw = pageForTest();
  await draw(form);
  if (label === 'Content') await chooseText();
  await type(label, 'Ana: Hello');
  // Removing the form discards its component state, so the text that appears next can come only
  // from storage. The content field is also back without choosing the source type again.
  await draw(null);
  await draw(form);
  expect(field(label).value).toBe('Ana: Hello');
  // Cancelling deletes the stored text, so the next form starts empty and needs its source type
  // chosen anew.
  await act(async () => button('Cancel').click());
  await draw(null);
  await draw(form);
  if (label === 'Content') await chooseText();
  expect(field(label).value).toBe('');
});
