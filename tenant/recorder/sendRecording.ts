import { setTimeout as wait } from 'node:timers/promises';
import { sendMessage } from '../chat/changeMessages';
import type { MessageDraft } from '../chat/makeMessage';
import type { Company } from '../company/Company';
import type { Person, Room } from '../company/records';
import { webAddress } from './recordingPayload';
import type { Recording } from './recordings';

const DELAY = 400;

const clock = (seconds: number) => `${Math.floor(seconds / 60)}:${String(Math.floor(seconds) % 60).padStart(2, '0')}`;

/** Returns the message text for people without the recorder: title, length, note and link, each on its own line. */
function textOf(company: Company, recording: Recording, note: string): string {
  const isVideo = recording.kind === 'video';
  const length = isVideo ? clock(recording.seconds ?? 0) : 'Screenshot';
  const lines = [`${isVideo ? '🎬' : '🖼️'} ${recording.title}`, length, note, webAddress(company, recording)];
  return lines.filter(Boolean).join('\n');
}

/** Posts a recording in a chat shortly after the response to the request, as a real server does. */
export async function sendRecording(
  company: Company,
  recording: Recording,
  { room, author, note, ...draft }: { room: Room; author: Person; note: string } & Partial<MessageDraft>,
): Promise<void> {
  await wait(DELAY, undefined, { ref: false });
  const extras = () => ({ recorder_recording_id: recording.id });
  sendMessage(company, room, author, { text: textOf(company, recording, note), extras, ...draft });
}
