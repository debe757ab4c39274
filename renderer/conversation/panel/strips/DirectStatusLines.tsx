import { BellOff, PlaneTakeoff } from 'lucide-react';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import type { PersonStatus } from '../../../server/chatAdapters/records';
import { Strip } from './Strip';

interface DirectStatusLinesProps {
  name: string;
  status: Pick<PersonStatus, 'dnd' | 'outOfOffice'> | null;
}

/**
 * Warns that the other person in a direct chat may not see a message soon, because they are out of office or have
 * turned off notifications.
 */
export function DirectStatusLines({ name, status }: DirectStatusLinesProps) {
  if (!name || !(status?.dnd || status?.outOfOffice)) return null;
  return (
    <div className="dm-status-lines" role="status" data-testid="dm-status-lines">
      {status.dnd && (
        <Strip icon={BellOff} className="dm-status-line" data-testid="dm-status-paused">
          {fillTemplate('chat_has_notifications_paused', { name })}
        </Strip>
      )}
      {status.outOfOffice && (
        <Strip icon={PlaneTakeoff} className="dm-status-line dm-status-line--away" data-testid="dm-status-ooo">
          {fillTemplate('chat_is_out_of_office', { name })}
        </Strip>
      )}
    </div>
  );
}
