/*
 * Checks the ways in which a shared record is recognized: by the footer under a markdown link, or
 * by a bare link in the last line that a tag or link preview confirms.
 */
import { expect, it } from 'vitest';
import type { LinkPreview } from '../../server/chatAdapters/records';
import { previewForShared } from './messageLinkPatterns';
import { parseSharedBy } from './parseSharedBy';

const domain = 'acme.example.com';
const url = `https://${domain}/plans/4`;
/**
 * The slash at the end differs from `url` on purpose, because links are compared without it.
 */
const tag = { app: 'plans', label: 'plan', title: 'Quarterly plan...', url: `${url}/` };
const preview = { url, title: 'From the page', site: 'Acme · report', fromShare: true } as LinkPreview;
const footer = '_Shared by Ann Lee from the web · report_';

// A footer with a link to another domain gives null at once, without trying the last line as a
// bare link. In the third row, the label begins after the first " · ", so it is "b · c". Without
// `fromShare`, a preview confirms nothing, and " now" after the link means that the line is no
// longer a bare link.
it.each([
  [`Title\nwith a note\n[Open](${url})\n${footer}`, {}, { title: 'Title', note: 'with a note', url, label: 'report' }],
  [`Title\n[Open](https://evil.example/4)\n${footer}`, {}, null],
  [`[Open](${url})\n_Shared by Ann from a · b · c_`, {}, { title: null, note: '', url, label: 'b · c' }],
  // In this case, the server has shortened the title of the record, but the message contains the whole title.
  [
    `Quarterly plan for the sales group\r\nRead it\r\n${url}`,
    { tag },
    { title: 'Quarterly plan for the sales group', note: 'Read it', url, label: 'plan' },
  ],
  [`Read it\n${url}`, { linkPreview: preview }, { title: 'From the page', note: 'Read it', url, label: 'report' }],
  [`Read it\n${url}`, { linkPreview: { ...preview, fromShare: undefined } }, null],
  [`Read it\n${url} now`, { tag }, null],
  ['no link', { tag }, null],
])('finds out whether a record from another app was shared in the message %j', (text, sources, shared) => {
  expect(parseSharedBy(text, domain, sources)).toEqual(shared);
});

it('uses a link preview for a shared record only if both have the same link', () => {
  expect(previewForShared({ url: `${url}/` }, preview)).toBe(preview);
  // The added 5 makes it a link to plan 45.
  expect(previewForShared({ url: `${url}5` }, preview)).toBeNull();
});
