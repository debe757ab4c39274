/*
 * Describes which dialog the panel shows, where `kind` determines the data that comes with it,
 * such as the thread to rename.
 */
import type { CopiedAnswer } from '../answer/AskAiMessage';
import type { AskAiThread } from '../records/askAiRecords';
import type { CorrectedAnswer } from './actions/answerActions';

export type PanelDialog =
  | { kind: 'clear'; conversationId: string }
  | { kind: 'rename'; thread: AskAiThread }
  | { kind: 'correct'; answer: CorrectedAnswer }
  | { kind: 'share'; answer: CopiedAnswer }
  | { kind: 'voice' };
