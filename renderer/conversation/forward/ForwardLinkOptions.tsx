import { Checkbox, Radio, Stack } from '@mantine/core';
import { translator } from '../../foundation/text/translator';
import type { RecordingVisibility } from '../../recorder/service/recorderRecords';
import styles from './ForwardModal.module.css';
import { canOpenSourceToChats, type ForwardState } from './forwardState';

export interface ForwardLinkOptionsProps {
  forward: ForwardState;
  publicLinksAllowed: boolean;
  /** Who can open the recording once it is uploaded. Null when this is unknown, or when something else is sent. */
  visibility: RecordingVisibility | null;
  /** True when the server automatically gives the people in a chat access to a recording that is sent to the chat. */
  grantsAccess: boolean;
  onLink: (link: ForwardState['link']) => void;
  onOpenToChats: (isOn: boolean) => void;
}

type PrivacyNoteProps = Pick<ForwardLinkOptionsProps, 'forward' | 'grantsAccess' | 'onOpenToChats'>;

/**
 * Says whether the people in the selected chats will be able to open a private recording. Offers to give them access if
 * the user may do so.
 */
function ForwardPrivacyNote({ forward, grantsAccess, onOpenToChats }: PrivacyNoteProps) {
  const { source, openToChats, sending } = forward;
  if (grantsAccess) return <p className={styles.note}>{translator.__('recorder_send_to_chat_shares_with_chats')}</p>;
  return (
    <>
      <p className={styles.note}>{translator.__('recorder_send_to_chat_private')}</p>
      {canOpenSourceToChats(source) && (
        <Checkbox
          label={translator.__('recorder_send_to_chat_open_to_chats')}
          description={translator.__('recorder_send_to_chat_open_to_chats_hint')}
          disabled={sending}
          checked={openToChats}
          onChange={({ currentTarget }) => onOpenToChats(currentTarget.checked)}
        />
      )}
    </>
  );
}

export function ForwardLinkOptions({ forward, publicLinksAllowed, visibility, ...props }: ForwardLinkOptionsProps) {
  const { source, link, sending } = forward;
  const isPublicOffered = publicLinksAllowed && canOpenSourceToChats(source);
  return (
    <Radio.Group
      label={translator.__('recorder_send_to_chat_link_label')}
      value={link}
      onChange={(chosen) => props.onLink(chosen as ForwardState['link'])}
    >
      <Stack gap="var(--space-2)">
        <Radio value="company" disabled={sending} label={translator.__('recorder_send_to_chat_link_company')} />
        {isPublicOffered && (
          <Radio value="anyone" disabled={sending} label={translator.__('recorder_send_to_chat_link_anyone')} />
        )}
        {link === 'company' && visibility === 'private' && <ForwardPrivacyNote forward={forward} {...props} />}
      </Stack>
    </Radio.Group>
  );
}
