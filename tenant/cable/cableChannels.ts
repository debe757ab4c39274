import { answerChannel } from '../askAi/answerChannel';
import { voiceChannel } from '../askAi/voice/voiceChannel';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';

export interface CableListener {
  company: Company;
  person: Person;
  tell(message: Record<string, unknown>): void;
}

export interface CableSubscription {
  /** Called after the server has told the client that it is subscribed. */
  begin?(): void;
  perform?(action: string, data: Record<string, unknown>): void;
  leave(): void;
}

/** Subscribes a user to a channel. Returns null when the user can't subscribe with these parameters. */
export type CableChannel = (listener: CableListener, parameters: Record<string, unknown>) => CableSubscription | null;

export const cableChannels: Record<string, CableChannel> = {
  AiResponseChannel: answerChannel,
  VoiceRealtimeChannel: voiceChannel,
};
