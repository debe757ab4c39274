import { findMatches, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { preloadMessageMarkdown } from '../markdown/MarkdownMessageBody';
import { preloadMarkdown } from './MarkdownBody';
import { preloadRecordingCard } from './RecordingMessageCard';
import { readSimpleMarkdown } from './readSimpleMarkdown';

/** Does ahead what the first chat would wait for: the platform reads long patterns when they are first used. */
export async function prepareMessageBodies(): Promise<void> {
  const text = 'Call **me** at 3pm 🎉 https://example.com';
  findMatches(text, messagePatternsOf(''));
  readSimpleMarkdown(text);
  await Promise.all([preloadMarkdown(), preloadMessageMarkdown()]);
  await preloadRecordingCard();
}
