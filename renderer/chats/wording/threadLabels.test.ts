// @vitest-environment jsdom
import { expect, it } from 'vitest';
import { newReplyFromLabel, roomLabel, threadsYouFollowLabel } from './threadLabels';

it('returns the labels for followed threads, new replies and rooms', () => {
  // A total of 0 is known and shown as it is. Only a missing total is replaced by the loaded
  // number with a plus sign.
  expect([threadsYouFollowLabel(null, 20, true), threadsYouFollowLabel(0, 20, true)]).toEqual([
    'Threads you follow · 20+',
    'Threads you follow · 0',
  ]);
  // A blank name counts as no name, so the number is shown.
  expect([[{ userName: ' Ann ' }], [{ userName: ' ' }], [{}, {}]].map(newReplyFromLabel)).toEqual([
    'New reply from Ann',
    '1 new reply',
    '2 new replies',
  ]);
  expect([{ roomName: 'ops', roomKind: 'channel' }, { roomName: 'Ann' }, {}].map(roomLabel)).toEqual([
    '#ops',
    'Ann',
    '',
  ]);
});
