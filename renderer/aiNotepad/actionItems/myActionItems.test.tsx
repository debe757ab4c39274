// @vitest-environment jsdom
import { act } from 'react';
import { expect, it, vi } from 'vitest';
import { pageForTest } from '../../foundation/testing/pageForTest';
import type { NotepadActionItem } from '../records/actionItemRecords';
import { dueText } from './MyActionItemRow';
import { MyActionItemsList } from './MyActionItemsList';

/**
 * The items differ in what the list has to cope with: no due date and no note title, a complete
 * note, a note that the user can't open, and an item that is already done.
 */
const items: NotepadActionItem[] = [
  { id: '1', text: 'Some day', meeting_id: '5' },
  { id: '2', text: 'Later', due_at: '2026-07-01', meeting: { id: '6', title: 'Fair', date_label: 'Jun 2' } },
  { id: '3', text: 'Soon', due_at: '2026-06-01', meeting: { id: '7', can_open: false } },
  { id: '4', text: 'Done', done: true },
];
const texts = () => [...document.querySelectorAll('[data-action-item] p:first-child')].map((each) => each.textContent);
const row = (id: string) => document.querySelector<HTMLElement>(`[data-action-item="${id}"]`) as HTMLElement;

it('lists pending action items by due date, and opens only notes to which the user has access', async () => {
  // jsdom has no `CSS.escape`. The IDs here are plain digits, so returning them unchanged is
  // enough.
  vi.stubGlobal('CSS', { escape: String });
  const calls = { onRetry: vi.fn(), onNavigateToMeeting: vi.fn(), onToggleDone: vi.fn(), onFilterChange: vi.fn() };
  const draw = pageForTest();
  const show = (list: typeof items, error: string | null = null) =>
    draw(
      <MyActionItemsList
        items={list}
        titleOf={() => 'Trip'}
        loading={false}
        loaded
        error={error}
        filter="pending"
        {...calls}
      />,
    );
  await show(items);
  // June 1 comes before July 1, and the item without a date comes last. The done item is missing
  // because the filter is "pending".
  expect(texts()).toEqual(['Soon', 'Later', 'Some day']);
  // A tab's text is its name followed by its count: 3 pending and 1 completed make 4.
  expect([...document.querySelectorAll('[role="tab"]')].map((tab) => tab.textContent)).toEqual([
    'Pending3',
    'Completed1',
    'All4',
  ]);
  // Item 2 brings its own note title and date. Item 1 has just a note ID, so its title comes from
  // `titleOf`.
  expect(row('2').textContent).toContain('Fair — Jun 2');
  expect(row('1').textContent).toContain('Trip');
  expect(row('3').textContent).toContain('Note not shared with you');

  const press = (id: string, key: string) =>
    act(async () => row(id).dispatchEvent(new KeyboardEvent('keydown', { key, bubbles: true })));
  // Without access, Enter shows an explanation in the row instead of opening the note.
  await press('3', 'Enter');
  expect(row('3').textContent).toContain("You don't have access to this note.");
  expect(calls.onNavigateToMeeting).not.toHaveBeenCalled();
  await press('2', 'Enter');
  expect(calls.onNavigateToMeeting).toHaveBeenCalledWith('6', '2');
  await act(async () => row('1').querySelector('p')?.click());
  expect(calls.onNavigateToMeeting).toHaveBeenCalledWith('5', '1');

  // The focus has to be inside row 3 before the row goes away, because the check below is about
  // where the focus moves. The '7' comes from `meeting.id`, as this item has no `meeting_id`.
  row('3').querySelector('input')?.focus();
  await press('3', ' ');
  expect(calls.onToggleDone).toHaveBeenCalledWith('7', '3', true);
  await show(items.filter(({ id }) => id !== '3'));
  expect(document.activeElement).toBe(row('2'));

  // With items on screen, a failed load is a warning that they may be outdated. With an empty
  // list, it is reported as a failure to load.
  await show(items, 'x');
  expect(document.body.textContent).toContain("What's shown may be out of date.");
  await show([], 'x');
  expect(document.body.textContent).toContain("Couldn't load your action items.");
});

// The time of day is dropped from a valid date. Month 13 and "soon" aren't dates, so the text is
// shown as it came. A label stands in for a missing date, and without either there is nothing to
// show.
it.each([
  [{ due_date: '2026-06-02T00:00' }, 'Jun 2, 2026'],
  [{ due_date: '2026-13-02' }, '2026-13-02'],
  [{ due_date: 'soon' }, 'soon'],
  [{ due_label: 'Friday' }, 'Friday'],
  [{}, null],
])('formats the due date of an action item with the data %j', (fields, text) => expect(dueText(fields)).toBe(text));
