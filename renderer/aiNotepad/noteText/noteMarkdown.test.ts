// @vitest-environment jsdom
import { expect, test } from 'vitest';
import type { NotepadActionItem } from '../records/actionItemRecords';
import type { MeetingArtifacts } from '../state/contentState';
import { aNote } from '../testRecords';
import { formatDurationShort } from './formatDurationShort';
import { noteMarkdown } from './noteMarkdown';

/**
 * The spaces around the summary and the blank second decision must disappear, and the empty risks
 * and themes must not leave headings.
 */
const artifacts = {
  status: 'ready',
  summary: { content: ' We meet again. ' },
  decisions: ['Go', ' '],
  risks: [],
  themes: [],
} as unknown as MeetingArtifacts;
/**
 * The first item is done by `status`, the second open by `done`. The second's due date lacks
 * leading zeros and is dropped, and the third has no title or text, so it yields no line.
 */
const items = [
  { id: '1', title: ' Call Ana ', status: 'completed', assignee: { name: 'Bo' }, due_date: '2026-03-05' },
  { id: '2', text: 'Write', done: false, due_date: '2026-3-5' },
  { id: '3' },
] as NotepadActionItem[];
/**
 * A date and time without a zone is read as local time and also printed in local time, so the day
 * is March 05 wherever the test runs.
 */
const note = aNote(1, { title: ' Plan ', occurred_at: '2026-03-05T12:00:00', duration_sec: 125, notes: 'Mine' });

test('converts a note to Markdown', () => {
  expect(noteMarkdown(note, artifacts, items)).toBe(
    [
      '# Plan\nMarch 05, 2026 · 2m 5s',
      '## Notes\n\nMine',
      '## Summary\n\nWe meet again.',
      '## Key Insights\n\n### Decisions\n- Go',
      '## Action Items\n- [x] Call Ana — Bo · Due Mar 05, 2026\n- [ ] Write',
    ].join('\n\n'),
  );
});

test('the Markdown of a note contains the outline instead of typed text, summary and insights, and is empty for an empty note', () => {
  const block = { id: 'a', kind: 'bullet', text: 'First', source: 'ai', anchors: [] } as const;
  const outline = { version: 1, blocks: [{ ...block, anchors: [] }] };
  // The outline takes the place of "Mine", the summary and the decisions, while the title and the
  // action items remain.
  const text = noteMarkdown(note, { ...artifacts, outline }, items.slice(1));
  expect(text).toBe('# Plan\nMarch 05, 2026 · 2m 5s\n\n- First\n\n## Action Items\n- [ ] Write');
  // A title line alone doesn't count as content.
  expect(noteMarkdown(aNote(2), null, [])).toBe('');
});

// Fractions are cut off, not rounded: 125.9 becomes 125, which is 2 × 60 + 5.
test.each([
  [125.9, '2m 5s'],
  [42, '42s'],
  [undefined, null],
])('formats %s seconds as %s', (seconds, text) => {
  expect(formatDurationShort(seconds)).toBe(text);
});
