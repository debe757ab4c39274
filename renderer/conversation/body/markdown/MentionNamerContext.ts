import { createContext } from 'react';
import type { MentionNamer } from '../../../foundation/messageText/mentionMarkup';

/** How the people of a room are called in the texts below; without one they are named as stored. */
export const MentionNamerContext = createContext<MentionNamer | null>(null);
