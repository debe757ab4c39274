import { answerChannel } from '../askAi/answerChannel';
import { voiceChannel } from '../askAi/voice/voiceChannel';
import type { Company } from '../company/Company';
import type { Person } from '../company/records';

/** Somebody who listens to a channel. */
export interface CableListener {
  company: Company;
  person: Person;
  tell(message: Record<string, unknown>): void;
}

/** One subscription, as its channel sees it. */
export interface CableVisit {
  /** Once the listener has been told that they are in. */
  begin?(): void;
  perform?(action: string, data: Record<string, unknown>): void;
  leave(): void;
}

/** Lets somebody in who may listen to what the parameters name; null refuses. */
export type CableChannel = (listener: CableListener, parameters: Record<string, unknown>) => CableVisit | null;

export const cableChannels: Record<string, CableChannel> = {
  AiResponseChannel: answerChannel,
  VoiceRealtimeChannel: voiceChannel,
};
