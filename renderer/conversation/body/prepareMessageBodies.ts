import { findMatches, messagePatternsOf } from '../../foundation/messageText/messageClassifier';
import { readSimpleMarkdown } from '../text/readSimpleMarkdown';
import { preloadDriveCard } from './DriveMessageCard';
import { preloadMarkdown } from './markdown/markdownLibrary';
import { preloadRecordingCard } from './RecordingMessageCard';

/** Loads and prepares everything that is needed to show messages, so that the first chat opens faster. */
export async function prepareMessageBodies(): Promise<void> {
  const text = 'Call **me** at 3pm 🎉 https://example.com';
  findMatches(text, messagePatternsOf(''));
  readSimpleMarkdown(text);
  await preloadMarkdown();
  await preloadRecordingCard();
  await preloadDriveCard();
}
