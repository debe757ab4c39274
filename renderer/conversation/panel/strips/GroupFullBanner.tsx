/*
 * Says that a group is full, puts `limit` into the text and offers a private channel as the way
 * out. It checks nothing itself, so the caller has to decide when the group is full.
 */
import { Info } from 'lucide-react';
import { fillTemplate } from '../../../foundation/text/fillTemplate';
import { translator } from '../../../foundation/text/translator';
import { Strip } from './Strip';

interface GroupFullBannerProps {
  limit: number;
  onMakePrivateChannel: () => void;
}

export function GroupFullBanner({ limit, onMakePrivateChannel }: GroupFullBannerProps) {
  const action = { label: translator.__('chat_make_private_channel_ellipsis'), onClick: onMakePrivateChannel };
  return (
    <Strip
      icon={Info}
      look="raised"
      role="status"
      className="group-full-banner"
      data-testid="group-full-banner"
      action={action}
    >
      {fillTemplate('chat_group_full_banner', { limit })}
    </Strip>
  );
}
