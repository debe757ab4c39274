import { createContext } from 'react';
import type { MentionNamer } from '../../../foundation/messageText/mentionMarkup';

/** Returns the name to show for a mentioned person. Null when people's usual names are shown. */
export const MentionNamerContext = createContext<MentionNamer | null>(null);
