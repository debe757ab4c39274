/*
 * Builds the texts that say how soon a meeting starts, for two labels that differ only in their
 * translation keys.
 */
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import type { NextMeeting } from '../meetingAssistant/prompts/upcomingRules';

type Start = Pick<NextMeeting, 'startsInSeconds' | 'inProgress'>;

function startLabel({ startsInSeconds, inProgress }: Start, now: string, later: string): string {
  if (inProgress || startsInSeconds <= 0) return translator.__(now);
  // The count is at least 1 minute: 20 seconds round to 0 and give 1, while 150 seconds give 3.
  return translateFormat(later, { count: Math.max(1, Math.round(startsInSeconds / 60)) });
}

export const welcomeNextLabel = (start: Start): string =>
  startLabel(start, 'ai_notepad_welcome_next_now', 'ai_notepad_welcome_next_in');

export const upcomingWhenLabel = (start: Start): string =>
  startLabel(start, 'ai_notepad_upcoming_now', 'ai_notepad_upcoming_in');
