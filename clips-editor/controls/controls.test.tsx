// @vitest-environment jsdom
import { act, type RefObject } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../renderer/foundation/testing/pageForTest';
import type { EditorOptionsModel } from './EditorOptionsModel';
import { placeOptions } from './FloatingOptions';
import { InlineTextEditor } from './InlineTextEditor';
import { OptionsBar } from './OptionsBar';

/**
 * Finds an element by its exact `aria-label`. Throws if there is none, so that a test fails with
 * the missing name and not with an error about null later. The type argument is not checked at run
 * time.
 */
const named = <Element extends HTMLElement>(name: string) => {
  const found = document.querySelector<Element>(`[aria-label="${name}"]`);
  if (!found) throw new Error(`Nothing is called ${name}`);
  return found;
};

/** Uses the native setter, because React ignores a value that is assigned directly. */
async function type(field: HTMLInputElement, value: string): Promise<void> {
  await act(async () => {
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, value);
    // React listens at the root of the page, so the event must bubble to reach `onChange`.
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });
}

it('shows the options above the selection, or below it if there is no room', () => {
  const panel = { width: 200, height: 100 };
  const place = (top: number, height: number) =>
    placeOptions({ centerX: 50, top, bottom: top }, panel, { width: 800, height });
  // Centred on 50, a panel 200 wide would start at -50, so it is moved to 0. Its bottom edge is at
  // 162 + 100 = 262, above the selection's top at 300.
  expect(place(300, 600)).toEqual({ left: 0, top: 162 });
  // There is no room for a height of 100 above 20, so the panel goes 12 pixels below the
  // selection.
  expect(place(20, 600)).toEqual({ left: 0, top: 32 });
  // In a window 110 high, the panel fits neither above nor below the selection, so it is expected
  // at the top edge.
  expect(place(20, 110)).toEqual({ left: 0, top: 0 });
});

it('typing "1" as the end time moves the start from 2 to 1, and continuing to "12" moves the start back to 2', async () => {
  const onTimeRange = vi.fn();
  // This model is incomplete, so it needs a cast through `unknown`.
  const model = { timeStart: 2, timeEnd: 4, timeMax: 20, magnifierZoom: 2.5, onTimeRange } as unknown;
  // `more` overrides fields of the model. The test uses it to play the part of a parent that
  // stores the new times.
  const bar = (keys: ('stroke' | 'magnifier' | 'timeRange')[], more = {}) => (
    <OptionsBar
      keys={keys}
      model={{ ...(model as EditorOptionsModel), ...more }}
      scope="selection"
      ariaLabel="Options"
    />
  );
  const draw = pageForTest();
  await draw(bar(['stroke', 'magnifier', 'timeRange']));
  // The time fields come before the zoom although the keys are in the opposite order.
  expect(document.querySelector('[aria-label="Options"]')?.textContent).toBe('FromToZoom2.5×');
  const to = named<HTMLInputElement>('Visible to, seconds (selection)');
  await type(to, '1');
  // The start is the smaller of 2 and 1.
  expect(onTimeRange).toHaveBeenLastCalledWith(1, 1);
  // The mocked callback stores nothing, so the new times must be passed in by hand. The component
  // stays mounted and still remembers the original start.
  await draw(bar(['timeRange'], { timeStart: 1, timeEnd: 1 }));
  // The first digit of 12 has moved the start time from 2 to 1. The complete number must move it back.
  await type(to, '12');
  // The start is now the smaller of the remembered 2 and 12.
  expect(onTimeRange).toHaveBeenLastCalledWith(2, 12);
  await type(named('Visible from, seconds (selection)'), '99');
  // 99 is limited to `timeMax`, which is 20. The end follows, because it can't be before the
  // start.
  expect(onTimeRange).toHaveBeenLastCalledWith(20, 20);
});

it.each([
  ['clicked', false],
  ['reached with the keyboard', true],
])('after a choice, a list that the user has %s keeps the keyboard focus: %s', async (_way, keepsFocus) => {
  const model = { fontSize: 14, onFontSize() {} } as unknown as EditorOptionsModel;
  await pageForTest()(<OptionsBar keys={['font']} model={model} scope="selection" ariaLabel="Options" />);
  const list = named<HTMLSelectElement>('Font size (selection)');
  await act(async () => {
    // This event is the only difference between the two cases.
    if (!keepsFocus) list.dispatchEvent(new Event('pointerdown', { bubbles: true }));
    list.focus();
    list.dispatchEvent(new Event('change', { bubbles: true }));
  });
  expect(document.activeElement === list).toBe(keepsFocus);
});

it('a click outside the text field commits the text, but a click on the text’s options doesn’t', async () => {
  const onCommit = vi.fn();
  // The editor puts a function here with which its owner can end the typing.
  const finish: RefObject<(() => void) | null> = { current: null };
  const press = (target: Element) =>
    act(async () => void target.dispatchEvent(new Event('pointerdown', { bubbles: true })));
  const draw = pageForTest();
  const field = (key: string) => (
    <>
      <button type="button" data-editor-controls="" aria-label="Red" />
      <select data-editor-controls="" aria-label="Style" />
      <InlineTextEditor
        key={key}
        left={0}
        top={0}
        initial="Hello"
        color="#000"
        onCommit={onCommit}
        finishRef={finish}
      />
    </>
  );
  await draw(field('first'));
  await press(named('Red'));
  await press(named('Text annotation editor'));
  expect(onCommit).not.toHaveBeenCalled();
  // After choosing an option, the user can continue to type.
  await press(named('Style'));
  named('Style').focus();
  await act(async () => void named('Style').dispatchEvent(new Event('change', { bubbles: true })));
  expect(document.activeElement).toBe(named('Text annotation editor'));
  await press(document.body);
  await press(document.body);
  // The second press on the page must not commit again, so exactly one call is expected.
  expect(onCommit.mock.calls).toEqual([['Hello']]);
  // The new key mounts a fresh editor, which can commit once more.
  await draw(field('second'));
  finish.current?.();
  finish.current?.();
  // One commit came from the first editor. Finishing the second one twice adds just one.
  expect(onCommit).toHaveBeenCalledTimes(2);
});

it('a text that the user is typing stays open while they look into another window', async () => {
  const onCommit = vi.fn();
  await pageForTest()(<InlineTextEditor left={0} top={0} initial="Hello" color="#000" onCommit={onCommit} />);
  const field = named('Text annotation editor');
  field.focus();
  // When its window loses the focus, the text field gets this event, but stays the active element.
  await act(async () => void field.dispatchEvent(new FocusEvent('focusout', { bubbles: true })));
  expect(onCommit).not.toHaveBeenCalled();
  await act(async () => field.blur());
  // Unlike the event above, `blur()` really changes the active element, so the text is committed.
  expect(onCommit).toHaveBeenCalledWith('Hello');
});
