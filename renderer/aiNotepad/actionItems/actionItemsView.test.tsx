// @vitest-environment jsdom
import { act } from 'react';
import { expect, test, vi } from 'vitest';
import { endSession } from '../../foundation/session/sessionLife';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { ActionItemsView, type ActionItemsViewProps } from './ActionItemsView';
import { taskPillLabel } from './taskPillLabel';

/**
 * The due date contains a time, although the form works with days only. The user ID is a number,
 * while other places use strings.
 */
const item: NotepadActionItem = {
  id: '1',
  text: 'Call',
  due_date: '2026-05-04T10:00:00Z',
  assignee: { user_id: 7, name: 'Ann' },
};
const task = { id: 3 };

// The second argument, '7', is the user's own ID. In the second row, the task belongs to user 7
// although the item is assigned to Bo, so the task's own assignee decides. The third row also
// checks that spaces around a name are removed.
test.each([
  [{}, null],
  [{ task: { ...task, assignee_user_id: 7 }, assignee: { id: 8, name: 'Bo' } }, 'In your tasks'],
  [{ task, assignee: { id: 8, name: ' Bo ' } }, "In Bo's tasks"],
  [{ task }, "In their owner's tasks"],
])('an action item with the data %j has the task label %s', (fields, label) =>
  expect(taskPillLabel(fields, '7')).toBe(label),
);

/**
 * Matches the start of the label, so 'Edit action item' also finds 'Edit action item: Call'.
 * Despite the cast, the result is null if nothing matches, and the tests use this to check that a
 * form is closed.
 */
const find = (label: string) => document.querySelector<HTMLElement>(`[aria-label^="${label}"]`) as HTMLInputElement;
/**
 * The async form of `act` also waits for promise callbacks and renders that the click causes.
 */
const press = (element: HTMLElement) => act(async () => element.click());
/**
 * React listens at its root element, so the event must bubble to get there. It must be cancelable
 * for `preventDefault` to have an effect.
 */
const key = (element: HTMLElement, name: string) =>
  act(async () => element.dispatchEvent(new KeyboardEvent('keydown', { key: name, bubbles: true, cancelable: true })));
const type = (field: HTMLInputElement, text: string) =>
  act(async () => {
    // React replaces the `value` setter of the element to track changes. Setting the value through
    // the prototype bypasses this, otherwise React would see no change and ignore the event.
    Object.getOwnPropertyDescriptor(HTMLInputElement.prototype, 'value')?.set?.call(field, text);
    field.dispatchEvent(new Event('input', { bubbles: true }));
  });

/**
 * By default, adding, editing, deleting and sending succeed. Tests replace single callbacks to
 * make them fail or wait.
 */
function actions() {
  const callbacks = { onAddItem: vi.fn(), onEditItem: vi.fn(), onDeleteItem: vi.fn(), onSendOffered: vi.fn() };
  for (const callback of Object.values(callbacks)) callback.mockResolvedValue(true);
  const rest = { meetingId: 5, onToggleItem: vi.fn(), onRegenerateArtifact: vi.fn(), onDismissOffer: vi.fn() };
  return { ...callbacks, ...rest, onSearchPeople: vi.fn().mockResolvedValue([]) };
}

test('sends only the changed fields of an action item, and no request if nothing was changed', async () => {
  const draw = pageForTest();
  const calls = actions();
  const show = (props: Partial<ActionItemsViewProps> = {}) =>
    draw(<ActionItemsView actionItems={[item]} meetingStatus="completed" canEdit {...calls} {...props} />);
  await show();
  await press(find('Edit action item: Call'));
  // Enter without a change closes the form and sends nothing.
  await key(find('Action item'), 'Enter');
  expect([calls.onEditItem.mock.calls.length, find('Due date')]).toEqual([0, null]);

  // Queues a failed save. The invalid date below prevents the next save, so this result is still
  // unused when a second one is queued. Two real saves therefore fail, and the form stays open
  // after both.
  calls.onEditItem.mockResolvedValueOnce(false);
  await press(find('Edit action item: Call'));
  await type(find('Due date'), '');
  // A half-typed date is invalid, so the item isn't saved.
  find('Due date').setCustomValidity('incomplete');
  await key(find('Due date'), 'Enter');
  // The focus stays in the invalid field, so that the user can complete the date.
  expect([calls.onEditItem.mock.calls.length, document.activeElement]).toEqual([0, find('Due date')]);
  find('Due date').setCustomValidity('');
  // A year with two digits, such as 27, becomes 2027.
  calls.onEditItem.mockResolvedValueOnce(false);
  await type(find('Due date'), '0027-05-04');
  await key(find('Due date'), 'Enter');
  // The patch contains only the date, because the text and the assignee are unchanged.
  expect(calls.onEditItem).toHaveBeenCalledExactlyOnceWith('1', { due_date: '2027-05-04' });
  // Forgets the recorded calls, so that the checks below count only later ones.
  calls.onEditItem.mockClear();
  await type(find('Due date'), '');
  // Calling `click()` in a test doesn't move the focus. The button must have it first to show
  // where it goes when the button disappears.
  find('Remove assignee Ann').focus();
  await press(find('Remove assignee Ann'));
  // The next letters search for another assignee. Enter in this search doesn't save the item.
  expect(document.activeElement).toBe(find('Assignee'));
  await type(find('Assignee'), 'Ben');
  await key(find('Assignee'), 'Enter');
  expect(calls.onEditItem).not.toHaveBeenCalled();
  // Somebody else changes the item's text. Saving must not overwrite this change.
  await show({ actionItems: [{ ...item, text: 'Call at noon' }] });
  // With the search empty again, Enter saves the item.
  await type(find('Assignee'), '');
  await key(find('Assignee'), 'Enter');
  // The cleared date and the removed assignee are sent as null. The text isn't sent, so the other
  // person's change survives.
  expect(calls.onEditItem).toHaveBeenCalledExactlyOnceWith('1', { due_date: null, assignee_user_id: null });
  expect(find('Due date')).not.toBeNull();
  await key(find('Assignee'), 'Escape');
  expect(find('Due date')).toBeNull();

  await show({ isOnline: false });
  // While offline, an item can't be edited, but it can still be ticked.
  expect([find('Edit action item'), find('Mark as done: Call').disabled]).toEqual([null, false]);
});

test('keeps an unsaved action item while offline, when another note is opened, and after a failed save', async () => {
  const draw = pageForTest();
  const calls = actions();
  // The key depends on the note, so showing another note unmounts the view. A draft that comes
  // back later must have been kept outside the component.
  const show = (props: Partial<ActionItemsViewProps> = {}) =>
    draw(
      <ActionItemsView
        key={props.meetingId ?? 5}
        actionItems={[item]}
        meetingStatus="completed"
        canEdit
        {...calls}
        {...props}
      />,
    );
  const addButton = () =>
    [...document.querySelectorAll('button')].find((each) => each.textContent === 'Add action item');
  await show();
  await press(addButton() as HTMLElement);
  await type(find('Action item'), 'Write to the bank');
  await show({ isOnline: false });
  // Going offline must not rebuild the form, or the user would lose the focus while typing.
  expect(document.activeElement).toBe(find('Action item'));
  await show({ meetingId: 6 });
  // The draft belongs to note 5, so it must not appear in note 6.
  expect(find('Action item')).toBeNull();
  await show();
  expect(find('Action item').value).toBe('Write to the bank');

  const resolvers: ((isAdded: boolean) => void)[] = [];
  // The save stays pending until the test calls the stored function, so the test can switch notes
  // in between.
  calls.onAddItem.mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
  // The response arrives while note 6 is visible. After a failure, the draft is back in note 5.
  // After a success, the form is gone, and its value is undefined.
  for (const isAdded of [false, true]) {
    await key(find('Action item'), 'Enter');
    await show({ meetingId: 6 });
    await act(async () => resolvers.pop()?.(isAdded));
    await show();
    expect(find('Action item')?.value).toBe(isAdded ? undefined : 'Write to the bank');
  }
  // The user signs out before the server has confirmed the new item.
  await press(addButton() as HTMLElement);
  await type(find('Action item'), 'Write to the landlord');
  await key(find('Action item'), 'Enter');
  await show({ meetingId: 6 });
  // The save is never answered, so the text must not be lost.
  endSession();
  await show();
  expect(find('Action item')?.value).toBe('Write to the landlord');
});

test('closing the form of a new action item focuses the Add button, unless the user has focused something else', async () => {
  // No other test uses note 9, so no draft from an earlier test can appear here.
  const calls = actions();
  await pageForTest()(
    <>
      <ActionItemsView actionItems={[item]} meetingStatus="completed" canEdit {...calls} meetingId={9} />
      <input aria-label="Elsewhere" />
    </>,
  );
  const addButton = () =>
    [...document.querySelectorAll('button')].find((each) => each.textContent === 'Add action item') as HTMLElement;
  const editButton = () => find('Edit action item');
  const elsewhere = () => find('Elsewhere');
  // Each row has the button that opens the form, the key that closes it, and the element that must
  // have the focus afterwards.
  for (const [opener, end, place] of [
    [addButton, 'Escape', addButton],
    [addButton, 'Enter', addButton],
    [addButton, 'Enter', elsewhere],
    [editButton, 'Enter', elsewhere],
  ] as const) {
    // Imitates a user who moves to another field while the item is being saved. The form must not
    // take the focus back.
    const save = async () => {
      if (place === elsewhere) elsewhere().focus();
      return true;
    };
    calls.onAddItem.mockImplementation(save);
    calls.onEditItem.mockImplementation(save);
    await press(opener());
    await type(find('Action item'), 'Call the bank');
    await key(find('Action item'), end);
    // Waits for one timer, so that a focus change that is slightly delayed has happened before the
    // check.
    await act(() => new Promise((resolve) => setTimeout(resolve)));
    expect([find('Action item'), document.activeElement]).toEqual([null, place()]);
  }
});

test('starts the next action item when the user continues to type after Enter, even while the first item is being saved', async () => {
  const calls = actions();
  const resolvers: ((isAdded: boolean) => void)[] = [];
  calls.onAddItem.mockImplementation(() => new Promise((resolve) => resolvers.push(resolve)));
  await pageForTest()(<ActionItemsView actionItems={[]} meetingStatus="completed" canEdit {...calls} meetingId={11} />);
  // Two forms can be open at once here, and `find` would return only the first.
  const fields = () => [...document.querySelectorAll<HTMLInputElement>('[aria-label="Action item"]')];
  const texts = () => fields().map(({ value }) => value);
  const focused = () => document.activeElement as HTMLInputElement;
  // Answers the oldest open request first, in the order in which the items were sent.
  const respond = (isAdded: boolean) => act(async () => resolvers.shift()?.(isAdded));
  await press(document.querySelector('button') as HTMLElement);
  await type(focused(), 'Call the bank');
  await key(focused(), 'Enter');
  // This is only a key event and enters no letter. It shows that the key opens a second form,
  // which gets the focus while the first one is still being saved.
  await key(focused(), 'W');
  expect(focused()).toBe(fields()[1]);
  await type(focused(), 'Write');
  await respond(false);
  // The failed first item keeps its text, and the focus stays in the second form, where the user
  // is typing.
  expect([texts(), focused()]).toEqual([['Call the bank', 'Write'], fields()[1]]);
  await key(focused(), 'Enter');
  // Sends the failed item again while the second one is being saved, so two requests are open.
  await key(fields()[0] as HTMLElement, 'Enter');
  await respond(true);
  await respond(true);
  // After both saves no form is left, and the focus is on the Add button. A key pressed there
  // starts the next item, as the lines below check.
  expect([texts(), focused().textContent]).toEqual([[], 'Add action item']);
  await key(focused(), 'P');
  expect(focused()).toBe(fields()[0]);
  // After Escape, typing no longer starts a new item.
  await key(focused(), 'Escape');
  await key(focused(), 'P');
  expect(texts()).toEqual([]);
});

test('when somebody else deletes an action item that the user is editing, saves it as a new item', async () => {
  const draw = pageForTest();
  const calls = actions();
  const other = { id: '2', text: 'Write' };
  // Here too, another note ID unmounts the view. Note 8 serves only to leave note 7 and come back.
  const show = (actionItems: NotepadActionItem[], meetingId = 7) =>
    draw(
      <ActionItemsView
        key={meetingId}
        actionItems={actionItems}
        meetingStatus="completed"
        canEdit
        {...calls}
        meetingId={meetingId}
      />,
    );
  await show([other, item]);
  await press(find('Edit action item: Call'));
  await type(find('Action item'), 'Call the bank');
  const field = find('Action item');
  await show([other]);
  // The same element must survive the removal of the item. A new field would lose the cursor
  // position.
  expect([find('Action item'), document.activeElement]).toEqual([field, field]);
  await show([], 8);
  expect(find('Action item')).toBeNull();
  // Back in note 7, the form shows the kept text, and a message says that the item is gone.
  await show([]);
  expect([find('Action item').value, document.body.textContent]).toEqual([
    'Call the bank',
    expect.stringContaining('no longer in the note'),
  ]);
  await key(find('Action item'), 'Enter');
  expect(calls.onEditItem).not.toHaveBeenCalled();
  // A new item needs all fields, not only the changed title. The date and the assignee therefore
  // come from the deleted item, and the date is shortened to its day.
  expect(calls.onAddItem).toHaveBeenCalledExactlyOnceWith({
    title: 'Call the bank',
    due_date: '2026-05-04',
    assignee_user_id: 7,
  });
  expect(find('Action item')).toBeNull();
  // Leaves the note and returns, to check that the saved draft was really dropped and not just
  // hidden.
  await show([], 8);
  await show([]);
  expect(find('Action item')).toBeNull();
});

test('offers to turn action items into tasks, and sends only the items that the user has ticked', async () => {
  // The third item already has a task, so it isn't offered again, and its ID is missing from the
  // offered IDs below.
  const items = [
    { id: '1', text: 'Call', task_offered: true },
    { id: '2', text: 'Write', task_offered: true },
    { id: '3', text: 'Done', task_offered: true, task },
  ];
  const calls = actions();
  await pageForTest()(<ActionItemsView actionItems={items} meetingStatus="completed" canEdit {...calls} />);
  const button = (text: string) =>
    [...document.querySelectorAll('button')].find((each) => each.textContent === text) as HTMLElement;
  await press(button('Review and send'));
  // The review starts with both items ticked. This click unticks the first one, so only '2' is
  // sent.
  await press(document.querySelector('section input[type="checkbox"]') as HTMLElement);
  await press(button('Send as tasks'));
  expect(calls.onSendOffered).toHaveBeenCalledExactlyOnceWith(['2'], ['1', '2']);
});
