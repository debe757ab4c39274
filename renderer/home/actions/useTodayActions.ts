/*
 * Builds the set of actions that the Today panel calls. The hook adds the store's `dispatch` and
 * `getState` to the pieces it receives, and passes this one bundle to each group of actions. It
 * also works out a status suggestion from the user's own status, and `offer` turns that into a
 * text with a button. A click on that button goes through the runner, whose `isHere` check is
 * asked again after the request.
 */
import { useDispatch, useSelector, useStore } from 'react-redux';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { translator } from '../../foundation/text/translator';
import { clearOwnStatusAsync, setOwnStatusUntilAsync } from '../../people/status/ownStatus';
import { selectOwnStatus, selectStatusDialog } from '../../people/status/statusSelectors';
import { AppRequestError } from '../../server/appRequest';
import { meetingActions } from './meetingActions';
import { peopleActions } from './peopleActions';
import { reminderActions } from './reminderActions';
import { rowActions } from './rowActions';
import { type SuggestedStatus, suggestStatus } from './statusSuggestion';
import type { ActionTools, StatusSuggestion, TodayActions, TodayPieces } from './todayActions';

const LEAVE_EMOJI = '🌴';

function offer(
  suggested: SuggestedStatus | null,
  { runner, dispatch, getState }: ActionTools,
): StatusSuggestion | null {
  if (!suggested) return null;
  const { text } = suggested;
  // Both kinds give a label key, a function that creates the change, and a key for the success
  // message, so `run` needs no cases of its own.
  const [action, change, done] =
    suggested.kind === 'leave'
      ? ([
          'home_status_leave_set',
          () => {
            // The suggestion's own text is shown only in the panel. The status that is set gets
            // the name of the leave preset.
            const { expiresAt, dndUntil } = suggested;
            const name = translator.__('chat_status_preset_leave');
            return setOwnStatusUntilAsync({ emoji: LEAVE_EMOJI, text: name, expiresAt, dndUntil });
          },
          'home_status_leave_saved',
        ] as const)
      : (['home_status_clear', clearOwnStatusAsync, 'home_status_cleared'] as const);
  const run = () =>
    void runner.runTodayAction(async (isHere) => {
      // Read when the action runs, not when the panel was drawn, so that no second change is sent
      // while another is being saved.
      if (selectStatusDialog(getState()).saving) return;
      const isTaken = await dispatch(change());
      if (!isHere()) return;
      // A refused change must throw here, otherwise the success message below would appear.
      if (!isTaken) throw new AppRequestError(selectStatusDialog(getState()).error ?? '');
      runner.tell(translator.__(done));
    });
  return { text, action: translator.__(action), run };
}

/** Combines all actions of the Today panel. Each group has its own file. */
export function useTodayActions(pieces: TodayPieces): TodayActions {
  const dispatch = useDispatch<AppDispatch>();
  const { getState } = useStore<RootState>();
  const own = useSelector(selectOwnStatus);
  const tools: ActionTools = { ...pieces, dispatch, getState };
  return {
    ...rowActions(tools),
    ...meetingActions(tools),
    reminderActions: reminderActions(tools),
    ...peopleActions(tools),
    statusSuggestion: offer(suggestStatus({ ...pieces, own }), tools),
  };
}
