// @vitest-environment jsdom
import { expect, it } from 'vitest';
import type { TransferRow } from '../../../common/driveHostRecords';
import { Conf } from '../../foundation/config/Conf';
import { driveIconName } from './driveIconName';
import { formatDriveDate } from './formatDriveDate';
import { formatDriveSize } from './formatDriveSize';
import { transferStatusText } from './transferStatusText';

// The edges of each unit: 1023 stays in bytes, while 1024 moves up to 1 KB. GB is the last unit,
// so 5 × 1024⁴ bytes stop there as 5,120 GB.
it.each([
  [null, '—'],
  [0, '0 B'],
  [1023, '1,023 B'],
  [1024, '1 KB'],
  [1536, '1.5 KB'],
  [1024 ** 2, '1 MB'],
  [5 * 1024 ** 4, '5,120 GB'],
])('formats %s bytes as %s', (bytes, expected) => expect(formatDriveSize(bytes)).toBe(expected));

/**
 * This prefix itself contains "document", so the spreadsheet pattern has to be tried before the
 * Word pattern, and a presentation ends up with the Word icon.
 */
const office = 'application/vnd.openxmlformats-officedocument';
it.each([
  ['application/pdf', 'file-pdf'],
  ['video/mp4', 'file-video'],
  ['text/csv', 'file-excel'],
  [`${office}.spreadsheetml.sheet`, 'file-excel'],
  [`${office}.wordprocessingml.document`, 'file-word'],
  [`${office}.presentationml.presentation`, 'file-word'],
  ['application/vnd.ms-powerpoint', 'file-lines'],
  [null, 'file-lines'],
])('for a file of the type %s, shows the icon %s', (content_type, expected) =>
  expect(driveIconName({ kind: 'file', content_type })).toBe(expected),
);

// Tokyo is nine hours ahead of UTC, so 20:05 on March 1 becomes 05:05 on March 2.
it('shows dates in the user’s time zone and format', () => {
  Conf.Get().merge({ UserTimeZone: 'Asia/Tokyo' });
  // `\s` also accepts the narrow no-break space that some versions of `Intl` put before AM.
  expect(formatDriveDate('2026-03-01T20:05:00Z')).toMatch(/^Mar 2, 2026, 5:05\sAM$/);
  Conf.Get().merge({ TimeFormat: '24HRS' });
  expect(formatDriveDate('2026-03-01T20:05:00Z')).toBe('Mar 2, 2026, 05:05');
  expect([formatDriveDate('soon'), formatDriveDate(null)]).toEqual(['—', '—']);
});

it('when the server takes long to finish an upload, tells the user that the file is safe', () => {
  // The cast allows a row with just the fields that the text depends on.
  const row = { status: 'finishing' } as TransferRow;
  expect([row, { ...row, slowFinish: true }].map(transferStatusText)).toEqual([
    'Finishing…',
    'Still finishing on the server. Your file is safe.',
  ]);
});
