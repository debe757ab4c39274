/*
 * Shows one birthday or work anniversary as a MomentRow, with a button to congratulate the
 * colleague if the caller passes a handler.
 */
import { Button } from '@mantine/core';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { RowLead } from '../cards/RowLead';
import type { Celebration } from '../homeSchemas';
import { MomentRow } from './MomentRow';
import { pluralKey } from './weekLineText';

interface CelebrationRowProps {
  celebration: Celebration;
  /**
   * Without this handler, the row has no button.
   */
  onMessage?: (userId: number) => void;
}

export function CelebrationRow({ celebration, onMessage }: CelebrationRowProps) {
  // If `years` is null, an anniversary picks its plural form with 0 and leaves the number out of
  // the text, so no "null" is displayed.
  const { user_id: userId, name, kind, years } = celebration;
  return (
    <MomentRow
      lead={<RowLead icon="cake-candles" />}
      button={
        onMessage && (
          <Button size="compact-sm" fz="xs" variant="default" onClick={() => onMessage(userId)}>
            {translator.__('home_say_congrats')}
          </Button>
        )
      }
    >
      {kind === 'birthday'
        ? translateFormat('home_celebration_birthday', { name })
        : pluralKey('home_celebration_anniversary', years ?? 0, { name, years: years ?? '' })}
    </MomentRow>
  );
}
