import type { RecordingSeed } from '../CompanySeed';

/** Messages refer to these recordings by their position in this list, so new ones must be added at the end. */
export const recordings: RecordingSeed[] = [
  {
    title: 'How a reservation travels through the shop',
    from: 'priya',
    ago: '22h',
    seconds: 36,
    screens: [
      ['table', '#2d6cdf'],
      ['letter', '#2d6cdf'],
      ['chart', '#2d6cdf'],
    ],
    description: 'Recorded for the new colleagues in support, who asked where the fifteen minutes come from.',
    summary:
      'Priya follows **one order** from the basket to the warehouse.\n\n- A reservation holds the goods for *15 minutes*\n- Nobody confirms: the nightly job gives them back\n- Two orders never race for the last tent\n\n| Step | Who |\n| --- | --- |\n| Reserve | Shop |\n| Confirm | Customer |\n| Pick | Warehouse |',
    chapters: [
      { start: 0, title: 'The basket' },
      { start: 12, title: 'What the customer reads' },
      { start: 24, title: 'Numbers of last week' },
    ],
    transcript: [
      { start: 0, end: 6, text: 'This is the basket, with two tents in it.' },
      { start: 6, end: 12, text: 'As soon as I press order, both are held for me.' },
      { start: 12, end: 19, text: 'The customer gets this letter, and has fifteen minutes.' },
      { start: 19, end: 24, text: 'If they do nothing, the reservation ends by itself.' },
      { start: 24, end: 31, text: 'Last week that happened forty times out of a thousand.' },
      { start: 31, end: 36, text: 'Questions? Write them below, at the second they are about.' },
    ],
    callToAction: { label: 'Read the incident report', url: 'https://status.acme.example/incidents' },
    comments: [
      {
        from: 'noah',
        ago: '20h',
        at: 19,
        text: 'Can the customer ask for more time here?',
        replies: [
          ['priya', 'Once, for another ten minutes.'],
          ['robin', 'We should say that in the letter.'],
        ],
      },
      { from: 'lena', ago: '5h', text: 'This is exactly what I needed for the new FAQ, thank you!' },
    ],
    watched: { noah: 1, lena: 1, robin: 0.4, amara: 0.7, max: 0.2 },
  },
  {
    title: 'Weekly numbers, week 12',
    from: 'robin',
    ago: '2d',
    seconds: 24,
    screens: [
      ['chart', '#2f8f6b'],
      ['table', '#2f8f6b'],
    ],
    summary: 'Tents are **up by a fifth**, stoves stay where they are.',
    chapters: [
      { start: 0, title: 'Sales' },
      { start: 12, title: 'Stores' },
    ],
    comments: [{ from: 'amara', ago: '1d', at: 13, text: 'Denver looks great 🎉' }],
    watched: { amara: 1, max: 1, lena: 0.5, noah: 0.9, chloe: 0.3, ivan: 1, karim: 1 },
  },
  {
    title: 'The price list has the old currency',
    from: 'robin',
    ago: '3d',
    screens: [['table', '#c2413b']],
    visibility: 'private',
    shares: { lena: 'editor', noah: 'viewer' },
    description: 'See the second row.',
  },
  {
    title:
      'Setting up the till in a new store, from the box to the first receipt, with all that went wrong in Lyon and how we solved it',
    from: 'max',
    ago: '5d',
    seconds: 30,
    screens: [
      ['letter', '#8a5cc2'],
      ['table', '#8a5cc2'],
      ['chart', '#8a5cc2'],
    ],
    transcript: [
      { start: 0, end: 30, text: 'First take everything out of the box, then find the box with the cables.' },
    ],
    watched: { robin: 1, lena: 0.1 },
  },
  {
    title: 'طريقة عرض الخيمة في المعرض',
    from: 'karim',
    ago: '6d',
    seconds: 18,
    screens: [['letter', '#d08a2e']],
    watched: { robin: 0.3 },
  },
  {
    title: 'New cover for the spring catalogue',
    from: 'chloe',
    ago: '8d',
    screens: [['letter', '#2f9aa0']],
    comments: [{ from: 'lena', ago: '7d', text: 'Love it. A bit more sky?' }],
    watched: { robin: 0, lena: 0 },
  },
  {
    title: 'Stock count',
    from: 'robin',
    ago: '9d',
    seconds: 12,
    screens: [['table', '#6b7a89']],
    visibility: 'private',
    failure: 'The file ends in the middle. Please upload it again.',
  },
  {
    title: 'First try, please ignore',
    from: 'robin',
    ago: '12d',
    seconds: 12,
    screens: [['chart', '#6b7a89']],
    deleted: '2d',
  },
];
