/*
 * Describes one demo day as plain data: tasks that need attention, documents with due dates,
 * absences, thanks and celebrations. Days are given as numbers and ages instead of dates, so the
 * entries don't name a calendar day. People are referred to by the same short keys as in the demo
 * chats.
 */
import type { TodaySeed } from '../CompanySeed';

/**
 * The first task fills in far more fields than the other two, which shows both a full and a sparse
 * entry. Its numbers depend on each other: 350 tents now and 50 later make the 400 that were asked
 * for. Each `type` in `leave` repeats a `name` from `leaveTypes` letter by letter, so renaming one
 * means renaming both. Negative days, as in -4 with 12 days, describe an absence that has already
 * begun.
 */
export const today: TodaySeed = {
  focus: [
    {
      title: 'Answer Alpine Outfitters about the winter tents',
      summary: 'They want 400 more before the season starts',
      description: 'Their buyer has asked twice. Stock allows 350 now and the rest in two weeks.',
      source: 'Customer mail',
      isUrgent: true,
      deadline: 'Today, 17:00',
      waiting: 'waiting for 3 days',
      factors: ['The order is worth 96,000 EUR', 'They asked a second time this morning'],
      plan: ['Offer 350 tents now', 'Promise the other 50 for the 14th', 'Ask Tomás to hold the stock'],
      evidence: ['Mail from Alpine Outfitters, “Still hoping for an answer”', 'Stock report of last night'],
      nextStep: 'Write the offer',
      action: { label: 'Open the chat', path: '/apps/chat/rooms' },
    },
    {
      title: 'Choose the cover of the catalogue',
      summary: 'Chloé has sent two, the printer waits until Friday',
      source: 'mountain-photos',
      factors: ['Printing takes nine days'],
    },
    {
      title: 'Read the annex before the meeting with legal',
      summary: 'Eleni needs your yes to annex A',
      source: 'Licensing',
      deadline: 'Tomorrow',
    },
  ],
  reviews: [
    { title: 'How we answer complaints', app: 'Knowledge', folder: 'Support', dueIn: -2, changedAgo: '210d' },
    { title: 'Price list, stores', app: 'Drive', folder: 'Sales', dueIn: 0, changedAgo: '95d' },
    { title: 'First days of new colleagues', app: 'Knowledge', folder: 'People', dueIn: 5, changedAgo: '400d' },
  ],
  leaveTypes: [
    { name: 'Vacation', available: 14, halfDay: true },
    { name: 'Sick leave', available: 30, documentAfterDays: 3 },
    { name: 'Moving house', available: 1 },
  ],
  leave: [
    { of: 'robin', type: 'Vacation', day: 40, days: 5 },
    { of: 'robin', type: 'Moving house', day: 75, days: 1, isPending: true },
    { of: 'chloe', type: 'Vacation', day: -2, days: 6 },
    { of: 'gracethornton', type: 'Sick leave', day: 0, days: 1 },
    { of: 'jonasweiss', type: 'Vacation', day: -4, days: 12 },
    { of: 'noah', type: 'Vacation', day: 14, days: 10 },
    { of: 'yuki', type: 'Vacation', day: 21, days: 3 },
  ],
  recognitions: [
    {
      from: 'priya',
      ago: '20h',
      text: 'Thank you for staying late with us on launch day. It made all the difference.',
    },
    { from: 'max', ago: '4d', text: 'The fair would not have happened without you.' },
  ],
  celebrations: [{ of: 'ivan' }, { of: 'amara', years: 5 }],
  recognize: { who: 'noah', daysSince: 94 },
};
