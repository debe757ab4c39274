/*
 * Draws one row for a group or channel: the picture, the name with its marks, a second line and
 * the end of the row. The row's props are passed on whole to the second line and the row end,
 * which take what they need from them. The second line prefers the preview text and falls back to
 * the number of members. Without a team, nothing is drawn.
 */
import type { ReactNode } from 'react';
import { untitledRoomLabel } from '../chats/wording/deletedRoomLabels';
import { memberCountLabel } from '../chats/wording/memberCountLabel';
import { onSingleClick } from '../foundation/controls/onSingleClick';
import { ProfileImageContainer } from '../foundation/controls/ProfileImageContainer';
import { withErrorHandler } from '../foundation/controls/withErrorHandler';
import { decodeBasicEntities } from '../foundation/messageText/htmlEntities';
import { translator } from '../foundation/text/translator';
import { RowEnd, type RowEndProps } from '../people/rows/RowEnd';
import styles from '../people/rows/row.module.css';
import type { Team } from '../people/teams/teamDataSlice';
import type { Chat } from '../server/chatAdapters/records';
import { ChannelAvatar, channelLookTile } from './ChannelAvatar';
import { ChannelKindMark } from './ChannelKindMark';

interface TeamChatRowProps extends RowEndProps, Partial<Pick<Chat, 'isPublic' | 'archived' | 'channelLook'>> {
  team: Team | null | undefined;
  isChannel?: boolean;
  previewText?: string;
  /** Shown after the name. */
  nameSlot?: ReactNode;
  /** Called when the user clicks the number of members. Without this function, the number isn't clickable. */
  onShowMembers?: () => void;
}

function SecondLine({ team, previewText, onShowMembers }: TeamChatRowProps) {
  if (previewText) {
    return (
      <span className={styles.second} dir="auto" title={previewText}>
        {previewText}
      </span>
    );
  }
  // A count of 0 is treated as not known. The plain line is then left out, while the button falls
  // back to a general word, so that it still has a text to click.
  const count = team && team.memberCount > 0 ? memberCountLabel(team.memberCount) : null;
  if (!onShowMembers) return count && <span className={styles.second}>{count}</span>;
  return (
    <button
      type="button"
      className={styles.second}
      title={translator.__('chat_show_members')}
      onClick={(event) => {
        // The button lies inside the row, so without this the click would also reach click
        // handlers on the elements around it.
        event.stopPropagation();
        onSingleClick(onShowMembers)(event);
      }}
    >
      {count ?? translator.__('members_word')}
    </button>
  );
}

/** A row for a group or a channel. */
export const TeamChatRow = withErrorHandler(function TeamRow(props: TeamChatRowProps) {
  const { team, isChannel = false, isPublic, archived, channelLook, nameSlot } = props;
  if (!team) return null;
  // The fallback is chosen after decoding and with ||, so an empty name gets the label for an
  // untitled group or channel too.
  const name = decodeBasicEntities(team.name) || untitledRoomLabel(isChannel ? 'channel' : 'group');
  // A default image doesn't count as a photo, even if a photo is set. A channel with a default
  // image therefore gets the avatar made from its look, and a group still gets its profile image.
  const hasPhoto = Boolean(team.photo) && !team.hasDefaultImage;
  return (
    <span className={styles.row}>
      <span className={styles.picture}>
        {isChannel && !hasPhoto ? (
          <ChannelAvatar isPublic={isPublic} archived={archived} look={channelLook} name={name} />
        ) : (
          <ProfileImageContainer
            name={name}
            photo={team.photo}
            iconProps={team.iconProps as never}
            defaultImage={team.hasDefaultImage}
            svgSize={36}
          />
        )}
      </span>
      <span className={styles.texts}>
        <span className={styles.nameLine}>
          <span className={styles.name} dir="auto" title={name}>
            {name}
          </span>
          {isChannel && (
            <ChannelKindMark
              isPublic={isPublic}
              archived={archived}
              hasPhoto={hasPhoto}
              hasTile={channelLookTile(channelLook, name) !== null}
            />
          )}
          {nameSlot}
        </span>
        <SecondLine {...props} />
      </span>
      <RowEnd {...props} />
    </span>
  );
});
