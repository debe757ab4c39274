import { expect, test } from 'vitest';
import { contractSegments } from './contractSegments';
import { cleanTermList, readLanguage, readMeetingContext, readTranscriptionEngine } from './pageSettings';

const PATH = '/api/v1/ai_notepad/transcription/stream';

test.each([
  ['ws://acme.example', 1, { engine: 'on_device', relay: null, reason: 'relay_invalid' }],
  [`wss://acme.example${PATH}?to=me`, 1, { engine: 'on_device', relay: null, reason: 'relay_invalid' }],
  [`wss://acme.example/other${PATH}`, 1, { engine: 'on_device', relay: null }],
  [
    `wss://me:word@acme.example:8443${PATH}#there`,
    2.5,
    { relay: { url: `wss://acme.example:8443${PATH}`, protocol: 1 } },
  ],
])(
  'audio is sent to a transcription server only if its address is valid and encrypted: %s',
  (url, protocol, expected) => {
    expect(readTranscriptionEngine({ engine: 'cloud', relay: { url, protocol } })).toMatchObject(expected);
  },
);

test('invalid settings that the page sends for the meeting assistant are corrected', () => {
  expect(readTranscriptionEngine('cloud')).toBeNull();
  expect(['en-US', 'fra', 7].map(readLanguage)).toEqual(['en', 'fra', 'en']);
  expect(cleanTermList(['a', ' Data \n  Grid ', 'x'.repeat(61), 5, 'two', 'three'], 2)).toEqual(['Data Grid', 'two']);
  expect(readMeetingContext({ title: '  ' })).toBeNull();
  expect(readMeetingContext({ title: ' Plan ', transcriptionHints: Array(30).fill('hint') })).toMatchObject({
    title: 'Plan',
    calendarEventId: null,
    transcriptionHints: { length: 24 },
  });
});

test('transcript lines are converted to the format of the tenant’s server', () => {
  const segment = { source: 'system', startMs: -5, endMs: 12.6, text: ' Hello ' };
  expect(
    contractSegments([
      { ...segment, speaker: ` ${'B'.repeat(50)}` },
      { ...segment, speaker: ' ' },
      { ...segment, source: 'mic', speaker: 'Ada' },
      { ...segment, text: ' ' },
      { ...segment, endMs: undefined },
      null,
    ]),
  ).toEqual(['B'.repeat(40), 'them', 'you'].map((speaker) => ({ start_ms: 0, end_ms: 13, speaker, text: 'Hello' })));
  expect(contractSegments(null)).toEqual([]);
});
