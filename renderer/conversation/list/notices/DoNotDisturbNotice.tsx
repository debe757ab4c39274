/*
 * Tells the user that the other person doesn't want to be disturbed, and until when if that is
 * known.
 */
import { BellOff } from 'lucide-react';
import { useState } from 'react';
import { formatWhen } from '../../../foundation/dates/formatWhen';
import { translator } from '../../../foundation/text/translator';
import type { Person } from '../../../server/chatAdapters/records';
import { Strip } from '../../panel/strips/Strip';

interface DoNotDisturbNoticeProps {
  person: Pick<Person, 'name' | 'isDnd' | 'customStatusData'> | undefined;
}

export function DoNotDisturbNotice({ person }: DoNotDisturbNoticeProps) {
  // Closing isn't saved: the notice can appear again once the component is mounted anew.
  const [isClosed, setClosed] = useState(false);
  if (!person?.isDnd || isClosed) return null;
  const until = formatWhen(person.customStatusData?.statusExpireTime);
  // The replacement is a function, so that a `$` in the formatted time isn't taken for a
  // replacement pattern.
  const text = until
    ? translator.__('dnd_notify_text_with_expire_time').replace('$expireTime', () => until)
    : translator.__('dnd_notify_text');
  return (
    <Strip icon={BellOff} role="status" onClose={() => setClosed(true)}>
      <b>{person.name}</b> {text}
    </Strip>
  );
}
