/*
 * Lists the people who have watched a recording, with how far they got, when they last watched and
 * how often. While there is no result, the pane shows a spinner, an error with a retry button, or
 * nothing if loading hasn't begun. Plays through the link have no person attached and are given as
 * a count below the list.
 */
import { countLabel } from '../../chats/wording/countLabel';
import { ProfileImageContainer } from '../../foundation/controls/ProfileImageContainer';
import { Spinner } from '../../foundation/controls/Spinner';
import { translateFormat } from '../../foundation/text/translateFormat';
import { translator } from '../../foundation/text/translator';
import { LoadFailure } from '../LoadFailure';
import { formatRecorderAgo } from '../library/formatRecorderAgo';
import type { RecordingViewer, RecordingViewers } from '../service/recorderRecords';
import type { DialogData } from '../useDialogData';
import { formatRecordingTime } from '../watchedTime';
import styles from './viewer.module.css';

/**
 * Joins up to three parts and drops the falsy ones. A viewer who got to 65 seconds in 3 plays,
 * without a last date, gets the furthest position 1:05 and the number of plays. A single play is
 * not mentioned.
 */
function watchedWords({ completed, furthest_seconds, last_watched_at, plays }: RecordingViewer): string {
  const at = formatRecordingTime(furthest_seconds);
  return [
    completed ? translator.__('recorder_viewer_finished') : translateFormat('recorder_viewer_furthest', { at }),
    last_watched_at && formatRecorderAgo(last_watched_at),
    (plays ?? 0) > 1 && translateFormat('recorder_viewer_plays', { count: plays }),
  ]
    .filter(Boolean)
    .join(' · ');
}

export function ViewersPane({
  viewers: { result, isLoading, failure, start },
}: {
  viewers: DialogData<RecordingViewers>;
}) {
  // Loading and failure matter only without a result, so a list that is already there stays
  // visible during another load.
  if (!result) {
    if (isLoading) return <Spinner label={translator.__('recorder_loading')} />;
    return failure === null ? null : (
      <LoadFailure text="recorder_cloud_error" failure={failure} onRetry={() => void start()} />
    );
  }
  const { viewers, total, truncated, link_plays: linkPlays } = result;
  // Plays through the link alone are enough to skip this text, since their count is shown below.
  if (viewers.length === 0 && !linkPlays)
    return <p className={styles.none}>{translator.__('recorder_viewers_none')}</p>;
  // With a total of 12 and 10 listed viewers, this is 2. A missing total, or one smaller than the
  // list, gives 0. The number is shown only if the result is marked as truncated.
  const others = Math.max(0, (total ?? 0) - viewers.length);
  return (
    <>
      <ul className={styles.people}>
        {viewers.map((viewer) => {
          // Also covers an empty name.
          const name = viewer.name || translator.__('recorder_someone');
          return (
            <li key={viewer.user_id}>
              <ProfileImageContainer name={name} photo={viewer.avatar_url} svgSize={28} />
              <span>
                <strong dir="auto" title={name}>
                  {name}
                </strong>
                <small>{watchedWords(viewer)}</small>
              </span>
            </li>
          );
        })}
      </ul>
      {truncated && <p className={styles.none}>{translateFormat('recorder_viewers_more', { count: others })}</p>}
      {(linkPlays ?? 0) > 0 && (
        <p className={styles.none}>
          {countLabel(linkPlays ?? 0, 'recorder_viewers_link_plays_one', 'recorder_viewers_link_plays')}
        </p>
      )}
    </>
  );
}
