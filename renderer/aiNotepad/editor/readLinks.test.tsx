// @vitest-environment jsdom
import { act } from 'react';
import { expect, it } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import { NoteEditorSurface } from './NoteEditorSurface';

it('if the text of a link shows a different address, a click displays the real address first', async () => {
  Range.prototype.getBoundingClientRect = () => new DOMRect();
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
  const press = (link: Element, type = 'click', button = 0) =>
    act(async () => link.dispatchEvent(new MouseEvent(type, { bubbles: true, cancelable: true, button })));
  const [hidden, plain] = document.querySelectorAll('.ql-editor a');
  // `press` returns true when the click opens the link, and false when it only shows the address.
  expect(await press(hidden as Element, 'auxclick', 1)).toBe(false);
  expect(await press(hidden as Element)).toBe(false);
  expect(document.querySelector('[data-testid="note-link-box"]')?.textContent).toContain('https://evil.example/x');
  expect(await press(plain as Element)).toBe(true);
});
