import { findMatches, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { readSimpleMarkdown } from '../text/readSimpleMarkdown';
import { preloadDriveCard } from './DriveMessageCard';
import { preloadMarkdown } from './markdown/markdownLibrary';
import { preloadRecordingCard } from './RecordingMessageCard';

/**
 * Prepares what the first chat would otherwise wait for. Long regular expressions are compiled when they are first
 * used.
 */
export async function prepareMessageBodies(): Promise<void> {
  const text = 'Call **me** at 3pm 🎉 https://example.com';
  findMatches(text, messagePatternsOf(''));
  readSimpleMarkdown(text);
  await preloadMarkdown();
  await preloadRecordingCard();
  await preloadDriveCard();
}
