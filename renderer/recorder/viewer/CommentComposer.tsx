import { Button, Checkbox } from '@mantine/core';
import { useRef } from 'react';
import { useRestoreFocus } from '../../composer/focus/useRestoreFocus';
import { currentAccountKey } from '../../composer/unsent/composerDb';
import { useUnfinishedEntry } from '../../composer/unsent/useUnfinishedEntry';
import { translator } from '../../foundation/text/translator';
import { recorderText } from '../recorderText';
import type { NewComment } from '../service/commentCalls';
import { formatRecordingTime } from '../watchedTime';
import { CommentField } from './CommentField';
import { type Playback, usePlayback } from './Playback';
import { unfinishedCommentPositions, unfinishedComments } from './unfinishedComments';
import styles from './viewer.module.css';

interface CommentComposerProps {
  recordingId: number;
  /** Position of the player. Null for a screenshot. */
  playback: Playback | null;
  isPosting: boolean;
  isAnchored: boolean;
  onAnchored: (isAnchored: boolean) => void;
  /** Resolves with true when the comment was posted. */
  onPost: (comment: NewComment) => Promise<boolean>;
}

type AnchorChoiceProps = Pick<CommentComposerProps, 'isAnchored' | 'onAnchored'> & {
  playback: Playback;
  /**
   * Position in the video to which the unfinished comment refers, in seconds. Null before the user has begun to write.
   */
  moment: string | null;
};

function AnchorChoice({ playback, moment, isAnchored, onAnchored }: AnchorChoiceProps) {
  const t = usePlayback(playback, (seconds) => formatRecordingTime(Number(moment ?? seconds)));
  return (
    <Checkbox
      size="xs"
      label={recorderText('recorder_comment_at_time', { t })}
      checked={isAnchored}
      onChange={({ currentTarget }) => onAnchored(currentTarget.checked)}
    />
  );
}

export function CommentComposer(props: CommentComposerProps) {
  const { recordingId, playback, isPosting, isAnchored, onAnchored, onPost } = props;
  const [begun, write, { show, forget }] = useUnfinishedEntry(unfinishedComments, String(recordingId));
  const [moment, keepMoment, shownMoment] = useUnfinishedEntry(unfinishedCommentPositions, String(recordingId));
  const momentNow = () => String(playback?.seconds ?? 0);
  const text = begun ?? '';
  const body = text.trim();
  const box = useRef<HTMLDivElement>(null);
  // While a comment is being posted, the Post button is disabled and loses the keyboard focus. Afterwards, the text box
  // gets the focus.
  useRestoreFocus(isPosting, () => box.current?.querySelector('textarea'));
  const post = async () => {
    if (!body || isPosting) return;
    const about = moment ?? momentNow();
    const account = currentAccountKey() ?? '';
    show(null);
    shownMoment.show(null);
    const anchorSeconds = playback && isAnchored ? Math.floor(Number(about)) : undefined;
    if (await onPost({ body, anchorSeconds })) {
      forget(text);
      shownMoment.forget(about);
    } else {
      // A comment that couldn't be posted returns to the text box, above the text that the user has written since then.
      // This text is read from the storage, because the user may have closed the viewer in the meantime.
      const since = unfinishedComments.read(account, String(recordingId));
      write(since && since !== text ? `${text}\n${since}` : text);
      shownMoment.show((now) => now ?? about);
    }
  };
  const onWrite = (next: string) => {
    if (!next) keepMoment(null);
    else if (playback && moment === null) keepMoment(momentNow());
    write(next);
  };
  const onChoice = (wanted: boolean) => {
    // If the user begins to write and then ticks this box, the comment refers to the position at the time of the click.
    if (wanted && text) keepMoment(momentNow());
    onAnchored(wanted);
  };
  return (
    <div ref={box} className={styles.composer}>
      <CommentField
        placeholder="recorder_comment_placeholder"
        minRows={2}
        maxRows={8}
        value={text}
        onChange={onWrite}
        onSend={() => void post()}
      />
      <div className={styles.composerLine}>
        {playback && <AnchorChoice playback={playback} moment={moment} isAnchored={isAnchored} onAnchored={onChoice} />}
        <Button size="xs" ml="auto" disabled={!body} loading={isPosting} onClick={() => void post()}>
          {translator.__('recorder_post_comment')}
        </Button>
      </div>
    </div>
  );
}
