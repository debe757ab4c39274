/*
 * Checks how a shared recording is read from a message's text, and how playback positions become
 * watched ranges and time labels. The parser cases share one domain and one link, to recording 12,
 * so that a different expected ID shows that the given ID was used.
 */
import { expect, it } from 'vitest';
import {
  closeWatchedRanges,
  formatRecordingTime,
  trackWatchedTime,
  type WatchedRange,
} from '../../recorder/watchedTime';
import { parseRecordingMessage } from './parseRecordingMessage';

const domain = 'acme.example.com';
const link = `https://${domain}/apps/recorder/recordings/12`;
const parse = (text: string, id?: number) => parseRecordingMessage(text, domain, id);

it('finds the title, duration and comment of a shared recording in its message', () => {
  const introduction = { title: 'Demo', durationLabel: '1:05', note: 'Look\nhere', isComposed: true };
  // The line breaks become "\n" before the text is split, so the comment is expected without "\r".
  expect(parse(`🎬 Demo\r\n1:05\r\nLook\r\nhere\r\n${link}`)).toEqual({ recordingId: 12, url: link, ...introduction });
  // The given ID 13 takes precedence over the 12 in the link. The empty line after the link
  // doesn't prevent the title from being read.
  expect(parse(`🖼️ Shot\nScreenshot\n${link}\n`, 13)).toMatchObject({
    recordingId: 13,
    title: 'Shot',
    durationLabel: null,
  });
});

// In the first row, the address ends before the bracket. In the last, neither the given ID 0 nor
// the one in the link is accepted.
it.each<[string, string, number | undefined, object | null]>([
  ['a link within a sentence', `See (${link}), please`, undefined, { recordingId: 12, url: link, isComposed: false }],
  [
    'a message with more text after the link',
    `🎬 Demo\n1:05\n${link}\nBye`,
    undefined,
    { recordingId: 12, isComposed: false },
  ],
  ['the ID that the server sends, without a link', 'Hello', 7, { recordingId: 7, url: '' }],
  ['a link to another company', 'https://other.example.com/apps/recorder/recordings/12', undefined, null],
  ['a link to a tool of the website', `${link}?open=embed`, undefined, null],
  ['a link with an invalid ID', 'https://acme.example.com/apps/recorder/recordings/0', 0, null],
])('finds the shared recording in %s, if there is one', (_name, text, id, expected) => {
  if (expected) expect(parse(text, id)).toMatchObject(expected);
  else expect(parse(text, id)).toBeNull();
});

it('combines the watched parts of a recording into ranges', () => {
  // The calls share one array, which `trackWatchedTime` updates in place.
  const watch = (...positions: number[]) => {
    const ranges: WatchedRange[] = [];
    for (const position of positions) trackWatchedTime(ranges, position);
    return closeWatchedRanges(ranges);
  };
  expect(watch(10, 10.4)).toEqual([]);
  // A small step back, from 13 to 12.2, doesn't split the range, but the jump from 11 to 20 below
  // does.
  expect(watch(10, 11.5, 13, 12.2, 14.9)).toEqual([[10, 15]]);
  expect(watch(10, 11, 20, 21)).toEqual([
    [10, 11],
    [20, 21],
  ]);
  expect([65, 3725, -1, Number.NaN].map(formatRecordingTime)).toEqual(['1:05', '1:02:05', '0:00', '0:00']);
});
