import { createContext } from 'react';
import type { MentionNamer } from '../../../foundation/messageText/mentionMarkup';

/** Returns the names to show for the people in a room. Null when their usual names are shown. */
export const MentionNamerContext = createContext<MentionNamer | null>(null);
