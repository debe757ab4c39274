/*
 * Shows channels whose names resemble the one being typed, each with a button to open or join it
 * where that is possible. The rows come from the caller and pass through `useStableRows` before
 * they are rendered, so the rows on the screen can be older than the latest ones. The buttons
 * dispatch thunks that also close the dialog when they succeed.
 */
import { Button } from '@mantine/core';
import { Check } from 'lucide-react';
import { useId } from 'react';
import { useDispatch } from 'react-redux';
import { memberCountLabel } from '../../chats/wording/memberCountLabel';
import { Icon } from '../../foundation/controls/Icon';
import { useStableRows } from '../../foundation/inputGuard/useStableRows';
import type { AppDispatch } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import type { SimilarChannel } from '../../server/chatAdapters/records';
import { ChannelAvatar, channelLookTile } from '../ChannelAvatar';
import { ChannelKindMark } from '../ChannelKindMark';
import { joinSimilarChannelAsync, openChannelAsync } from '../createChannel';
import styles from './CreateChannelModal.module.css';

/**
 * Chooses the action for a row. A joined channel can be opened, whether it is public or private,
 * and a public one that is not joined can be joined.
 */
function Way({ channel }: { channel: SimilarChannel }) {
  const dispatch = useDispatch<AppDispatch>();
  const { id, joined, isPublic } = channel;
  if (joined) {
    return (
      <Button
        size="compact-sm"
        variant="subtle"
        leftSection={<Icon icon={Check} size={14} />}
        onClick={() => void dispatch(openChannelAsync(id))}
      >
        {translator.__('chat_joined')}
      </Button>
    );
  }
  // A private channel that the user has not joined gets no button. Its row still shows that the
  // name is in use.
  if (!isPublic) return null;
  return (
    <Button size="compact-sm" variant="default" onClick={() => void dispatch(joinSimilarChannelAsync(id))}>
      {translator.__('chat_join')}
    </Button>
  );
}

/**
 * Compares the ids and their order, because these decide where the rows are. Ids 4, 9 against 9, 4
 * count as different, but a new member count in the same row does not. The lengths are compared
 * first, since otherwise 4 against 4, 9 would count as the same.
 */
const hasSameRows = (shown: readonly SimilarChannel[], latest: readonly SimilarChannel[]) =>
  shown.length === latest.length && shown.every(({ id }, at) => id === latest[at]?.id);

/**
 * Lists existing channels with a similar name, so that the user does not create a duplicate. The list waits until the
 * pointer rests, because it moves the fields below. The user would otherwise miss the field that they want to click.
 */
export function SimilarChannels({ channels: latest }: { channels: readonly SimilarChannel[] }) {
  const headingId = useId();
  const channels = useStableRows({ latest, isStill: hasSameRows });
  // Without rows the whole section is left out, so no heading stands above an empty list.
  if (channels.length === 0) return null;
  return (
    <section className={styles.similar} aria-labelledby={headingId}>
      <h3 id={headingId}>{translator.__('chat_similar_channels')}</h3>
      <ul>
        {channels.map((channel) => {
          const { id, name, isPublic, look, memberCount } = channel;
          return (
            <li key={id}>
              <ChannelAvatar isPublic={isPublic} look={look} name={name} />
              <span className={styles.similarName} dir="auto" title={name}>
                {name}
              </span>
              <ChannelKindMark isPublic={isPublic} hasPhoto={false} hasTile={channelLookTile(look, name) !== null} />
              <small>{memberCountLabel(memberCount)}</small>
              <Way channel={channel} />
            </li>
          );
        })}
      </ul>
    </section>
  );
}
