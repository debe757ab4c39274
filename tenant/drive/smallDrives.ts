import type { DriveSeed } from './DriveSeed';

/** Sample drives for tests. They are small, because tests often create them again. */
export const smallDrives: DriveSeed[] = [
  {
    name: 'Robin Hale',
    owner: 'robin',
    entries: [
      { name: 'Plans', ago: '3d', entries: [{ name: 'Winter.docx', ago: '3d', text: 'Snow from December on.' }] },
      { name: 'Invoice 1.pdf', ago: '5d' },
      { name: 'Invoice 2.pdf', ago: '4d' },
      { name: 'Lake.png', ago: '2d' },
      { name: 'Lake (1).png', ago: '1d', content: 'Robin Hale/Lake.png' },
      { name: 'Read me.txt', ago: '6h', text: 'Everything about tents.', versions: 3, shares: { lena: 'editor' } },
      { name: 'Held.zip', ago: '5m', scan: 'pending' },
      { name: 'Old.txt', text: 'Nothing new.', trashed: '1d' },
    ],
  },
  {
    name: 'Product',
    members: { lena: 'manager', robin: 'editor', noah: 'viewer' },
    entries: [{ name: 'Roadmap.md', ago: '2h', text: '# Roadmap\n\n- Tents\n- Stoves\n' }],
  },
  {
    name: 'Lena Fischer',
    owner: 'lena',
    entries: [{ name: 'Sketches', ago: '2d', shares: { robin: 'viewer' }, entries: [{ name: 'Tent.png', ago: '2d' }] }],
  },
];
