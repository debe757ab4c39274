import type { Id } from '../../server/endpoints/pathParts';

export function NotepadAskAiChat(_: { meetingId: Id }) {
  return null;
}
