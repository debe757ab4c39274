/*
 * Shows one of three explanations when writing in a group isn't possible: chat is turned off for
 * the group, or the right to write is limited to one of two circles of admins.
 */
import { Button } from '@mantine/core';
import { Ban } from 'lucide-react';
import { HELP_SITE } from '../../../foundation/identity/appIdentity';
import { translator } from '../../../foundation/text/translator';
import { openInBrowser } from '../../../foundation/utils/openInBrowser';
import type { Team } from '../../../people/teams/teamDataSlice';
import type { Chat } from '../../../server/chatAdapters/records';
import { Strip } from '../../panel/strips/Strip';

const HELP_ARTICLE = '/help/how-do-i-configure-who-can-send-im';

interface ImPermissionNoticeProps extends Pick<Chat, 'canSendIM' | 'imPermission'> {
  team: Pick<Team, 'isChatEnabled'> | undefined;
}

/** Explains why the user can't write in a group. */
export function ImPermissionNotice({ canSendIM, imPermission, team }: ImPermissionNoticeProps) {
  // Until the group is known, nothing is shown, even if `canSendIM` is false.
  if (!team || (canSendIM && team.isChatEnabled)) return null;
  // The user has the permission here, and the group's chat is turned off. The help article is
  // about permissions, so this strip has no link to it.
  if (canSendIM) {
    return (
      <Strip icon={Ban} look="raised" role="status">
        {translator.__('sending_im_disabled_group')}
      </Strip>
    );
  }
  // Each value other than `S`, including a missing one, leads to the text about group admins.
  const isForDomainAdmins = imPermission === 'S';
  return (
    <Strip
      icon={Ban}
      look="raised"
      role="status"
      extra={
        <Button size="compact-sm" variant="subtle" onClick={() => void openInBrowser(`${HELP_SITE}${HELP_ARTICLE}`)}>
          {translator.__('learn_more')}
        </Button>
      }
    >
      {translator.__(isForDomainAdmins ? 'only_domain_admin_send_im_group' : 'only_domain_group_admins_send_im_group')}
    </Strip>
  );
}
