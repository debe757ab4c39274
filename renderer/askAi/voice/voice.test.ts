// @vitest-environment jsdom
import { beforeEach, expect, it, vi } from 'vitest';
import { platform } from '../../foundation/platform/platform';
import * as service from '../service/voice';
import * as cable from '../stream/createCableConsumer';
import * as sound from './playAnswerAudio';
import * as realtime from './realtimeConnection';
import { startAskAiVoiceSession } from './startAskAiVoiceSession';
import { toVoiceGrant } from './voiceGrant';

/**
 * There is no `sdp_endpoint`, so the grant falls back to `url`, and no preferred language, so the
 * questions are sent with `en`.
 */
const data = {
  token: 't',
  session_id: 's',
  connections: { openai_realtime: { url: 'https://speech' }, actioncable: { url: 'wss://cable', cable_token: 'c' } },
};

/** Mocks of the microphone, the assistant and the speech recognition service. */
const track = Object.assign(new EventTarget(), { stop: vi.fn() });
/**
 * Returning true means that the message was sent. That is why a subscribed session doesn't need
 * the HTTP request to end.
 */
const perform = vi.fn((_action: string, _data: object) => true);
/**
 * This variable and the next two hold callbacks that the mocks capture, so a test can act as the
 * server, the speech service or the audio player.
 */
let receive: (frame: object) => void;
let line: Parameters<typeof realtime.openRealtimeConnection>[2];
let endAudio: () => void;
let openMicrophone: ReturnType<typeof vi.fn>;
/**
 * Collects the calls of all four callbacks in one list, so the tests can check their order across
 * callbacks.
 */
let told: string[];

const hear = (transcript: string) =>
  line.onEvent({ type: 'conversation.item.input_audio_transcription.completed', transcript });

function talk() {
  told = [];
  return startAskAiVoiceSession('token', {
    onState: (state) => told.push(state),
    onTranscript: (role, text, isPartial) => told.push(`${role}: ${text}${isPartial ? '…' : ''}`),
    onError: (text) => told.push(`! ${text}`),
    onEnded: () => told.push('over'),
  });
}

/**
 * `start` passes several awaits before it opens the connection, so `line` is set only after this
 * wait. `onReady` then brings the session to `listening`.
 */
async function openTalk() {
  const session = talk();
  await vi.waitFor(() => expect(realtime.openRealtimeConnection).toHaveBeenCalled());
  line.onReady();
  return session;
}

beforeEach(() => {
  vi.restoreAllMocks();
  // These two mocks are shared by all tests in the file, so their earlier calls would otherwise be
  // counted again.
  track.stop.mockClear();
  perform.mockClear();
  openMicrophone = vi.fn(async () => ({ getTracks: () => [track] }));
  vi.stubGlobal('navigator', { mediaDevices: { getUserMedia: openMicrophone } });
  vi.spyOn(service, 'mintVoiceToken').mockResolvedValue({ data });
  vi.spyOn(service, 'endVoiceSession').mockResolvedValue();
  vi.spyOn(platform.screencapture, 'requestMicrophoneAccess').mockResolvedValue(true);
  vi.spyOn(cable, 'closeCableConsumer').mockReturnValue();
  // Contains just the parts of a consumer that the session uses, which is why the cast is needed.
  vi.spyOn(cable, 'createCableConsumer').mockReturnValue({
    subscriptions: {
      create: (_: object, { received }: { received: typeof receive }) => {
        receive = received;
        return { perform, unsubscribe() {} };
      },
    },
  } as never);
  vi.spyOn(realtime, 'openRealtimeConnection').mockImplementation((_grant, _microphone, listeners) => {
    line = listeners;
    return { connected: Promise.resolve(), close() {} };
  });
  // Playback lasts until the test calls `endAudio`, so a test can look at the time while the
  // answer is still sounding.
  vi.spyOn(sound, 'playAnswerAudio').mockImplementation((_audio, _format, onEnd) => {
    endAudio = onEnd;
    return () => {};
  });
});

it('sends a spoken question, plays the answer, and then ends the conversation if the server requests this', async () => {
  await openTalk();
  hear(' When do we open? ');
  // Arrives while the answer is awaited, so the expected list has no `listening` after `thinking`.
  line.onEvent({ type: 'input_audio_buffer.speech_started' });
  receive({ type: 'query_response_preview', text: 'At' });
  receive({ type: 'query_response', text: 'At nine', audio_base64: 'AA==', metadata: { end_session: true } });
  // The server has already asked for the end, but the answer is still playing, so the microphone
  // must still be open.
  expect(track.stop).not.toHaveBeenCalled();
  endAudio();
  expect(told).toEqual(
    ['starting', 'listening', 'user: When do we open?', 'thinking', 'assistant: At…', 'assistant: At nine'].concat(
      'speaking',
      'ended',
      'over',
    ),
  );
  expect(perform.mock.calls).toEqual([
    ['process_query', { transcript: 'When do we open?', language: 'en' }],
    ['end_session', {}],
  ]);
  // The microphone is stopped once, and no HTTP request is made because `end_session` went over
  // the channel.
  expect([track.stop.mock.calls.length, vi.mocked(service.endVoiceSession).mock.calls.length]).toEqual([1, 0]);
});

it('closes a microphone that opens after the user has ended the conversation', async () => {
  // The test keeps the `resolve` function, so it can let the microphone open after the
  // conversation has ended.
  let allow = (_stream: object) => {};
  const opening = new Promise((resolve) => {
    allow = resolve;
  });
  openMicrophone.mockReturnValue(opening);
  const session = talk();
  await vi.waitFor(() => expect(openMicrophone).toHaveBeenCalled());
  session.end();
  allow({ getTracks: () => [track] });
  await vi.waitFor(() => expect(track.stop).toHaveBeenCalledOnce());
  // The grant had arrived but there was no subscription yet, so the server could be told only by
  // HTTP.
  expect(service.endVoiceSession).toHaveBeenCalledExactlyOnceWith('token', 's');
  expect(realtime.openRealtimeConnection).not.toHaveBeenCalled();
});

it('shows an error when no microphone is found', async () => {
  openMicrophone.mockRejectedValue(new DOMException('', 'NotFoundError'));
  talk();
  await vi.waitFor(() => expect(told).toContain('! chat_voice_no_mic'));
});

it('shows an error when the microphone is disconnected, instead of listening to silence', async () => {
  await openTalk();
  track.dispatchEvent(new Event('ended'));
  // `ended` is missing on purpose, because after a failure `error` stays the last state.
  expect(told).toEqual(['starting', 'listening', 'error', '! chat_voice_no_mic', 'over']);
});

it('does not open the microphone if the server’s response to the start of a voice conversation is incomplete', async () => {
  vi.mocked(service.mintVoiceToken).mockResolvedValue({ data: { ...data, session_id: '' } });
  talk();
  await vi.waitFor(() => expect(told).toEqual(['starting', 'error', '! ask_ai_voice_start_failed', 'over']));
  // Without a grant there is no conversation to end on the server, so that request is not sent
  // either.
  expect([openMicrophone.mock.calls.length, vi.mocked(service.endVoiceSession).mock.calls.length]).toEqual([0, 0]);
});

it('when the connection of a voice conversation is lost, shows an error and closes the microphone', async () => {
  await openTalk();
  line.onLost();
  // Speech that arrives after the loss must be ignored, so the list below contains no text of the
  // user.
  hear('Hello?');
  expect(told).toEqual(['starting', 'listening', 'error', '! ask_ai_voice_connection_lost', 'over']);
  expect(track.stop).toHaveBeenCalledOnce();
});

it.each([
  ['all data', data, 'https://speech'],
  ['no data', null, undefined],
  [
    'no token for the WebSocket',
    { ...data, connections: { ...data.connections, actioncable: { url: 'x' } } },
    undefined,
  ],
])(
  'accepts the server’s response to the start of a voice conversation only if it is complete: %s',
  (_, given, address) => {
    // A refused response gives null, which the optional access turns into undefined. In the
    // complete case, the address comes from `url`.
    expect(toVoiceGrant(given)?.sdpEndpoint).toBe(address);
  },
);
