// @vitest-environment jsdom
import Quill from 'quill/core';
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { selectReadText } from './focusText';
import { NoteEditorSurface } from './NoteEditorSurface';

// jsdom does no layout, so each range gets an empty rectangle here and these tests can't check
// where anything is drawn.
Range.prototype.getBoundingClientRect = () => new DOMRect();

it('if the text of a link shows a different address, a click displays the real address first', async () => {
  const html = '<p><a href="https://evil.example/x">bank.example</a> <a href="https://ok.example/">the plan</a></p>';
  await pageForTest()(
    <NoteEditorSurface
      html={html}
      saveStatus="idle"
      canEdit={false}
      onChange={() => {}}
      onLateChange={() => {}}
      onUploadImage={async () => ''}
    />,
  );
  // `dispatchEvent` returns false only if a handler has cancelled the event, which needs
  // `cancelable`. The async `act` lets React finish drawing before the next check.
  const press = (link: Element, type = 'click', button = 0) =>
    act(async () => link.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, button })));
  const [hidden, plain] = document.querySelectorAll('.ql-editor a');
  // `press` returns true when the click opens the link, and false when it only shows the address.
  expect(await press(hidden as Element, 'auxclick', 1)).toBe(false);
  expect(await press(hidden as Element)).toBe(false);
  expect(document.querySelector('[data-testid="note-link-box"]')?.textContent).toContain('https://evil.example/x');
  expect(await press(plain as Element)).toBe(true);
});

it('links the right word, even if a colleague changes the text while the user is typing the address', async () => {
  const draw = pageForTest();
  const show = (html: string) =>
    draw(
      <NoteEditorSurface
        html={html}
        saveStatus="idle"
        canEdit
        onChange={() => {}}
        onLateChange={() => {}}
        onUploadImage={async () => ''}
      />,
    );
  await show('<h1>Trip</h1><p>See example.org</p>');
  const editor = Quill.find([...document.querySelectorAll('.ql-container')].at(-1) as Element) as Quill;
  const key = { key: 'k', ctrlKey: true, bubbles: true, cancelable: true };
  // The line break after the heading counts as one character, like the space in this string. So
  // the cursor is at 11, behind "ex" in "example.org", and nothing is selected.
  await act(async () => editor.setSelection('Trip See ex'.length, 0));
  await act(async () => editor.root.dispatchEvent(new KeyboardEvent('keydown', key)));
  // The new heading is four characters longer, so the word now starts at 13 instead of 9. An
  // unadjusted position of 11 would be inside "See".
  await show('<h1>Our trip</h1><p>See example.org</p>');
  // Nothing is typed into the form, so the address must come from the word itself. Unlike
  // `submit`, `requestSubmit` fires the submit event that React handles.
  await act(async () => document.querySelector('form')?.requestSubmit());
  const links = [...editor.root.querySelectorAll('a')];
  expect(links.map((link) => [link.textContent, link.href])).toEqual([['example.org', 'https://example.org/']]);
});

it('Ctrl+A selects the text of a read-only note', async () => {
  await pageForTest()(
    <section aria-label="Note" onKeyDown={selectReadText}>
      <NoteEditorSurface
        html="<p>Bread</p>"
        saveStatus="idle"
        canEdit={false}
        onChange={() => {}}
        onLateChange={() => {}}
        onUploadImage={async () => ''}
      />
    </section>,
  );
  // The event must bubble, because React listens at the root of the page and not on the section.
  const press = new KeyboardEvent('keydown', { key: 'a', ctrlKey: true, bubbles: true, cancelable: true });
  document.querySelector('section')?.dispatchEvent(press);
  expect(String(getSelection())).toBe('Bread');
});
