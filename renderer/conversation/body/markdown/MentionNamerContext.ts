import { createContext } from 'react';
import type { MentionNamer } from '../../../foundation/messageText/mentionMarkup';

/** Returns how people are called in a room. Null when their stored names are used. */
export const MentionNamerContext = createContext<MentionNamer | null>(null);
