/*
 * Offers to join the channel behind a link, with its topic, visibility and member count.
 * Everything shown comes from one store entry, and the dialog is gone as soon as that entry is. A
 * channel that can't be joined still opens the dialog, but with the reason and a disabled submit
 * button.
 */
import { useDispatch, useSelector } from 'react-redux';
import { memberCountLabel } from '../../chats/wording/memberCountLabel';
import { closeLinkJoin, joinLinkedChannelAsync } from '../../conversation/links/linkJoin';
import type { AppDispatch } from '../../foundation/store/store';
import { fillTemplate } from '../../foundation/text/fillTemplate';
import { translator } from '../../foundation/text/translator';
import { selectLinkJoin } from '../channelsSelectors';
import { ChannelDialog, ChannelForm } from './ChannelDialog';
import styles from './ChannelDialog.module.css';

/** Shown when a link leads to a channel that the user has not joined. Offers to join it. */
export function JoinChannelFromLinkModal() {
  const dispatch = useDispatch<AppDispatch>();
  const linkJoin = useSelector(selectLinkJoin);
  // Must stay below the hooks, because React needs the same hooks to run in every render.
  if (!linkJoin) return null;
  const { channel, submitting, error } = linkJoin;
  const archived = channel.archived ? translator.__('chat_forward_archived') : null;
  // The channel's own restriction takes precedence over the archived text. Null means that joining
  // is possible. A failed request is shown in place of the refusal but doesn't affect `canSubmit`,
  // so the user can try again.
  const refusal = channel.joinRestriction ?? archived;
  const facts = [translator.__('chat_channel_public'), memberCountLabel(channel.memberCount)];
  const state = { submitting, onClose: () => dispatch(closeLinkJoin()) };
  return (
    <ChannelDialog
      {...state}
      title={fillTemplate('chat_join_channel_from_link_title', { name: channel.name })}
      testId="join-linked-channel"
    >
      <ChannelForm
        {...state}
        error={error ?? refusal}
        submitLabel={translator.__('chat_join')}
        focused={refusal ? 'cancel' : 'submit'}
        canSubmit={refusal === null}
        onSubmit={() => void dispatch(joinLinkedChannelAsync())}
      >
        {channel.topic && <p dir="auto">{channel.topic}</p>}
        <p className={styles.muted}>{facts.filter(Boolean).join(' · ')}</p>
      </ChannelForm>
    </ChannelDialog>
  );
}
