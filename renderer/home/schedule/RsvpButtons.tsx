/*
 * Draws a group of buttons, one for each possible reply, and reports a click through `onAnswer`
 * without storing the choice itself.
 */
import { Button } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import { replyLabel } from '../rules/todayPresets';

interface RsvpButtonsProps {
  states: readonly string[];
  /**
   * The filled, pressed button changes when the parent passes a new value here, not on the click.
   * Null, undefined or a value missing from `states` leaves all buttons unpressed.
   */
  current: string | null | undefined;
  online: boolean;
  busy: boolean;
  onAnswer: (state: string) => void;
}

export function RsvpButtons({ states, current, online, busy, onAnswer }: RsvpButtonsProps) {
  return (
    // biome-ignore lint/a11y/useSemanticElements: a fieldset is only for form fields
    <div role="group" aria-label={translator.__('home_rsvp_question')}>
      <Button.Group>
        {states.map((state) => (
          <Button
            key={state}
            size="compact-sm"
            fz="xs"
            variant={state === current ? 'filled' : 'default'}
            aria-pressed={state === current}
            disabled={!online || busy}
            onClick={() => onAnswer(state)}
          >
            {replyLabel(state)}
          </Button>
        ))}
      </Button.Group>
    </div>
  );
}
