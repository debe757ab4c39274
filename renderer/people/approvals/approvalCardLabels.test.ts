// @vitest-environment jsdom
import { describe, expect, it } from 'vitest';
import {
  approvalCardActLabel,
  approvalCardDoneLabel,
  approvalCardKindLabel,
  approvedLabel,
  declinedLabel,
} from './approvalCardLabels';

describe('labels of an approval card', () => {
  // Has only the fields that the label functions read. An empty `row` stands for an app that has
  // sent no labels.
  const card = (kind: string, row = {}) => ({ kind, row });

  it('says who has approved or declined a request, in the connected app’s own words if it has sent any', () => {
    const plain = card('approval');
    expect([approvedLabel(plain), approvedLabel(plain, 'Ann'), declinedLabel(plain, 'Ann', 'Chat')]).toEqual([
      'Approved',
      'Approved by Ann',
      'Declined by Ann, Chat',
    ]);
    // 'Paid' has no key, so it is placed in the general sentence. 'sent_back' is a known key, so
    // its translated sentence replaces 'Zurück' once a name is given.
    const own = card('approval', { approvedLabel: 'Paid', rejectedLabel: 'Zurück', rejectedKey: 'sent_back' });
    expect([approvedLabel(own), approvedLabel(own, 'Ann', 'Chat'), declinedLabel(own, 'Ann')]).toEqual([
      'Paid',
      'Paid by Ann, Chat',
      'Sent back by Ann',
    ]);
    // An inherited property name must not pass as a known key, and special characters in an app's
    // label must appear unchanged instead of being filled in.
    expect(approvalCardDoneLabel('constructor', '$& {{name}}', 'Ann')).toBe('$& {{name}} by Ann');
  });

  it.each([
    ['approval', 'Approval', 'Acknowledge'],
    ['notice', 'To see', 'Mark as seen'],
    ['open_shift', 'Open shift', 'Claim shift'],
  ])('shows an approval card of the kind %s with the label "%s" and the button "%s"', (kind, label, act) => {
    expect([approvalCardKindLabel(card(kind)), approvalCardActLabel(card(kind))]).toEqual([label, act]);
    // The app's own label wins over the text of any kind.
    expect(approvalCardActLabel(card(kind, { actLabel: 'Go' }))).toBe('Go');
  });
});
