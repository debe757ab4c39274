/*
 * Runs a spoken conversation over two connections: WebRTC turns speech into text, and an Action
 * Cable channel takes each text as a question and returns the answers. `start` gets a grant from
 * the server, opens the microphone, subscribes to the answers and then connects the speech
 * recognition. From then on, incoming events drive the states, from listening to thinking to
 * speaking and back. The user, the server or a failure can stop it at any moment, and these paths
 * meet in `end`, which does its work once.
 */
import type { Consumer, Subscription } from '@rails/actioncable';
import { log } from '../../foundation/log/log';
import { platform } from '../../foundation/platform/platform';
import { microphoneFailure } from '../../foundation/utils/microphoneFailure';
import { describeFailure, toServerRefusal } from '../../server/chatAdapters/failures';
import { filledTextOrNull, isPayload, type Payload } from '../../server/chatAdapters/valueRules';
import type { Token } from '../../server/chatService/serviceAnswers';
import { endVoiceSession, mintVoiceToken } from '../service/voice';
import { closeCableConsumer, createCableConsumer } from '../stream/createCableConsumer';
import { playAnswerAudio } from './playAnswerAudio';
import { openRealtimeConnection } from './realtimeConnection';
import { toVoiceGrant, type VoiceGrant } from './voiceGrant';

const TAG = '[ai/askAiVoice]';

/**
 * Either event name marks a finished transcript and is handled in the same way.
 */
const TRANSCRIBED = [
  'conversation.item.input_audio_transcription.completed',
  'conversation.item.audio_transcription.completed',
];

export type VoiceState = 'starting' | 'listening' | 'thinking' | 'speaking' | 'ended' | 'error';

interface VoiceCallbacks {
  onState: (state: VoiceState) => void;
  /**
   * Called when the user has said something, and several times during an answer. While `isPartial` is true, the next
   * text of the assistant replaces this one.
   */
  onTranscript: (role: 'user' | 'assistant', text: string, isPartial: boolean) => void;
  /** Called with a text key or a message from the server. */
  onError: (text: string) => void;
  onEnded: () => void;
}

interface VoiceSessionHandle {
  end: () => void;
}

/**
 * A voice conversation with the assistant. A service converts the speech to text, and each text that it returns is sent
 * as a question.
 */
class VoiceSession {
  /**
   * Set once by `end` and never reset. Code that continues after an `await` or in a late event
   * checks it, so that nothing is opened or reported after the end.
   */
  private isEnded = false;
  private hasFailed = false;
  /**
   * True from the moment a question is sent until its answer or an error arrives. It decides
   * whether the state falls back to `thinking` or `listening`.
   */
  private isAsking = false;
  private grant: VoiceGrant | null = null;
  private microphone: MediaStream | null = null;
  private consumer: Consumer | null = null;
  private subscription: Subscription | null = null;
  private connection: ReturnType<typeof openRealtimeConnection> | null = null;
  private stopAudio = () => {};

  constructor(
    private readonly token: Token,
    private readonly callbacks: VoiceCallbacks,
  ) {}

  async start(): Promise<void> {
    this.callbacks.onState('starting');
    let data: unknown;
    try {
      data = (await mintVoiceToken(this.token))?.data;
    } catch (failure) {
      // A message from the server is preferred to the general text key.
      return this.fail(toServerRefusal(failure).message ?? 'ask_ai_voice_start_failed', failure);
    }
    this.grant = toVoiceGrant(data);
    if (!this.grant) return this.fail('ask_ai_voice_start_failed');
    // The user has already ended the conversation. The server can be told only now, because the app has just received
    // the conversation's ID.
    if (this.isEnded) return this.tellServer(this.grant);
    // `openMicrophone` also returns true when the user ended the conversation while the device was
    // opening, so `isEnded` needs its own check.
    if (!(await this.openMicrophone()) || this.isEnded) return;
    try {
      // The subscription is created before the speech recognition starts, because `onHeard` needs
      // it to send the first question.
      this.listenToAnswers(this.grant);
      await this.connect(this.grant);
      log.info(TAG, 'connected', this.grant.sessionId);
    } catch (failure) {
      this.fail('ask_ai_voice_start_failed', failure);
    }
  }

  end(): void {
    if (this.isEnded) return;
    // Set before anything is torn down, so a listener that calls `fail` or `end` during the
    // cleanup returns at once and `onEnded` is called only one time.
    this.isEnded = true;
    this.stopAudio();
    for (const track of this.microphone?.getTracks() ?? []) track.stop();
    this.connection?.close();
    const isTold = this.leaveChannel();
    // The HTTP request is the fallback for when the channel could not carry the message, for
    // example because the conversation ended before the subscription existed.
    if (this.grant && !isTold) this.tellServer(this.grant);
    if (!this.hasFailed) this.callbacks.onState('ended');
    this.callbacks.onEnded();
  }

  private fail(text: string, cause?: unknown): void {
    if (this.isEnded) return;
    log.error(TAG, text, cause === undefined ? '' : describeFailure(cause));
    // Set before `end` runs, so that `ended` doesn't replace the `error` state. A lost connection
    // is thus reported as `error`, then the text, then `onEnded`.
    this.hasFailed = true;
    this.callbacks.onState('error');
    this.callbacks.onError(text);
    this.end();
  }

  private leaveChannel(): boolean {
    let isTold = false;
    try {
      // Must come before `unsubscribe`, since the message travels over this subscription. It has
      // its own `try`, so a failure to send doesn't prevent the teardown below.
      isTold = this.subscription?.perform('end_session', {}) === true;
    } catch (failure) {
      log.warn(TAG, 'end_session perform failed', failure);
    }
    try {
      this.subscription?.unsubscribe();
      if (this.consumer) closeCableConsumer(this.consumer);
    } catch (failure) {
      log.warn(TAG, 'cable teardown failed', failure);
    }
    return isTold;
  }

  /**
   * A failure is only logged, because the conversation is already over for the user.
   */
  private tellServer({ sessionId }: VoiceGrant): void {
    endVoiceSession(this.token, sessionId).catch((failure) =>
      log.warn(TAG, 'HTTP end failed', describeFailure(failure)),
    );
  }

  private async openMicrophone(): Promise<boolean> {
    const { screencapture } = platform;
    try {
      // Only an explicit `denied` stops here. With another status, `getUserMedia` makes the final
      // decision and its failure is handled below.
      const isAllowed =
        (await screencapture.requestMicrophoneAccess()) ||
        (await screencapture.getMicrophonePermissionStatus()) !== 'denied';
      if (!isAllowed) throw new Error('denied');
      // The user may have ended the conversation while the permission prompt was open, and then
      // the device must not be turned on.
      if (this.isEnded) return false;
      this.microphone = await navigator.mediaDevices.getUserMedia({ audio: true });
    } catch (failure) {
      this.fail(microphoneFailure(failure) ?? 'ask_ai_voice_mic_denied', failure);
      return false;
    }
    for (const track of this.microphone.getTracks()) {
      // The event fires when the device is unplugged or taken away. Calling `stop` on a track does
      // not fire it, so a normal end causes no error.
      track.addEventListener('ended', () => this.fail('chat_voice_no_mic'));
      // The user has ended the conversation while the microphone was being opened, so the microphone is closed again.
      if (this.isEnded) track.stop();
    }
    return true;
  }

  private listenToAnswers({ cableAddress, cableToken, sessionId }: VoiceGrant): void {
    this.consumer = createCableConsumer(cableAddress, cableToken);
    this.subscription = this.consumer.subscriptions.create(
      { channel: 'VoiceRealtimeChannel', session_id: sessionId },
      {
        rejected: () => this.fail('ask_ai_voice_start_failed', new Error('cable subscription rejected')),
        received: (frame: unknown) => {
          if (!this.isEnded && isPayload(frame)) this.onAnswer(frame);
        },
      },
    );
  }

  private connect(grant: VoiceGrant): Promise<void> {
    // The cast holds because `start` gets here only after `openMicrophone` has returned true,
    // which means that the stream is set.
    this.connection = openRealtimeConnection(grant, this.microphone as MediaStream, {
      onReady: () => this.tell('listening'),
      onEvent: (event) => {
        if (!this.isEnded) this.onHeard(event, grant);
      },
      onLost: () => this.fail('ask_ai_voice_connection_lost'),
    });
    return this.connection.connected;
  }

  private tell(state: VoiceState): void {
    if (!this.isEnded) this.callbacks.onState(state);
  }

  private onHeard(event: Payload, { language }: VoiceGrant): void {
    const { type, transcript, error } = event;
    log.info(TAG, 'realtime event', type);
    // Speaking again while a question is open must not hide that its answer is still awaited, so
    // the state stays at `thinking`.
    if (type === 'input_audio_buffer.speech_started' && !this.isAsking) this.tell('listening');
    if (type === 'error' && isPayload(error)) log.warn(TAG, error.type, error.code, error.message, error.param);
    // Other events and transcripts of blank space give an empty text and end here. " When do we
    // open? " is sent as "When do we open?".
    const said = TRANSCRIBED.includes(String(type)) && typeof transcript === 'string' ? transcript.trim() : '';
    if (!said) return;
    this.callbacks.onTranscript('user', said, false);
    this.isAsking = true;
    this.tell('thinking');
    // `perform` returns false when the message could not be sent. The question is then given up
    // with an error, but the conversation goes on.
    if (this.subscription?.perform('process_query', { transcript: said, language })) return;
    log.warn(TAG, 'process_query failed');
    this.isAsking = false;
    this.callbacks.onError('ask_ai_voice_query_failed');
    this.tell('listening');
  }

  private onAnswer(frame: Payload): void {
    const text = filledTextOrNull(frame.text);
    switch (frame.type) {
      case 'query_response_preview':
        if (text) this.callbacks.onTranscript('assistant', text, true);
        break;
      case 'query_response':
        // Cleared before `speak`, so that a true value at the end of the audio can only come from
        // a newer question.
        this.isAsking = false;
        if (text) this.callbacks.onTranscript('assistant', text, false);
        this.speak(frame);
        break;
      case 'query_error':
      case 'error': {
        this.isAsking = false;
        // The reason appears both as the assistant's text and as the error. The server's `error`
        // field goes before `message`, and a general text key is the last resort.
        const reason = filledTextOrNull(frame.error) ?? filledTextOrNull(frame.message) ?? 'ask_ai_voice_query_failed';
        this.callbacks.onTranscript('assistant', reason, false);
        this.callbacks.onError(reason);
        this.tell('listening');
        break;
      }
      case 'session_ended':
        this.end();
    }
  }

  private speak({ audio_base64: audio, audio_format: format, metadata }: Payload): void {
    // Runs when the audio is over, or at once if there is none. A requested end therefore waits
    // until the user has heard the whole answer.
    const goOn = () => {
      if (isPayload(metadata) && metadata.end_session === true) this.end();
      else this.tell(this.isAsking ? 'thinking' : 'listening');
    };
    const sound = filledTextOrNull(audio);
    if (!sound) {
      goOn();
      return;
    }
    // Keeps two answers from sounding at once. Stopping the earlier one doesn't call its `goOn`,
    // so it can't change the state of the new one.
    this.stopAudio();
    try {
      this.stopAudio = playAnswerAudio(sound, filledTextOrNull(format) ?? 'opus', goOn);
      this.tell('speaking');
    } catch (failure) {
      // Audio that can't be decoded is treated as already played, so the conversation doesn't get
      // stuck.
      log.warn(TAG, 'audio play failed', failure);
      goOn();
    }
  }
}

/**
 * Starts a voice conversation. It can be ended at any time, even before the microphone and the connections are open.
 */
export function startAskAiVoiceSession(token: Token, callbacks: VoiceCallbacks): VoiceSessionHandle {
  const session = new VoiceSession(token, callbacks);
  // Not awaited, so the caller gets the handle at once and can call `end` during the setup.
  void session.start();
  return { end: () => session.end() };
}
