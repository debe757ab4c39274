/*
 * Builds the actions that end a row: deciding a request, snoozing or dismissing a focus item, and
 * confirming that a reviewed item is still accurate. Each one sends its change through
 * removeTodayRow, inside a step of runTodayAction that carries the same row key. After a success
 * the user gets a message and the entry leaves the store. An error from removeTodayRow ends the
 * step before that and passes on to runTodayAction.
 */
import { translator } from '../../foundation/text/translator';
import { approvalCardDoneLabel } from '../../people/approvals/approvalCardLabels';
import { homeAccountKey } from '../homeAccountKey';
import type { DecisionRequest } from '../homeSchemas';
import { homeService } from '../homeService';
import { homeActions } from '../homeSlice';
import { loadHomePartAsync } from '../loadHomePart';
import { focusRowKey, requestRowKey, reviewRowKey } from '../rules/rowKeys';
import { removeTodayRow } from './removeTodayRow';
import type { ActionTools, TodayActions, Verdict } from './todayActions';

/** If fewer approval requests than this are left after a decision, the list is loaded again to show the next ones. */
const ENOUGH_REQUESTS = 5;

/**
 * Returns the text that confirms a decision, for example "Request approved." Some requests contain their own text for
 * this.
 */
function decidedText(request: DecisionRequest, verdict: Verdict): string {
  // Each verdict other than "approve" uses the fields for a rejection. If the request has no label
  // for the verdict, the general text applies, for example 'home_declined' for a rejection without
  // `rejected_label`.
  const [label, key, own] =
    verdict === 'approve'
      ? [request.approved_label, request.approved_key, 'home_approved']
      : [request.rejected_label, request.rejected_key, 'home_declined'];
  return label ? approvalCardDoneLabel(key, label, translator.__('chat_card_you')) : translator.__(own);
}

/** Actions that remove a row from the Today panel, for example by approving a request. */
export function rowActions(
  tools: ActionTools,
): Pick<TodayActions, 'decide' | 'snooze' | 'dismiss' | 'onStillAccurate'> {
  const { runner, dispatch, getState } = tools;
  const { runTodayAction, tell } = runner;
  const token = () => getState().auth.sessionId;
  const account = () => homeAccountKey(getState());

  // `ask` is a function, so the request starts only when the step runs. `done` is the key of a
  // text and is translated after the success.
  function endFocusItem(id: number, rowKey: string, ask: () => Promise<unknown>, done: string): void {
    void runTodayAction(async (isHere) => {
      // The result is not used, because "gone" also means that the item has left the list, which
      // is what the user wanted.
      await removeTodayRow({ part: 'focus', rowKey, ask }, tools, isHere);
      if (!isHere()) return;
      tell(translator.__(done));
      dispatch(homeActions.focusRowRemoved({ account: account(), id }));
      // Not awaited, so the action ends without waiting for the new list.
      void dispatch(loadHomePartAsync('focus'));
    }, rowKey);
  }

  return {
    decide: (request, verdict, reason, isFromDrawer) =>
      void runTodayAction(async (isHere) => {
        const { source, id } = request;
        const ask = () => homeService.decide(token(), request, verdict, reason);
        // The key must equal the one that rowKeysOf gives this request. After an error,
        // removeTodayRow searches the reloaded list for it, and a different key would make a
        // remaining row look gone.
        const result = await removeTodayRow({ part: 'attention', rowKey: requestRowKey(request), ask }, tools, isHere);
        if (!isHere()) return;
        const isGone = result === 'gone';
        const text = isGone ? translator.__('home_request_gone') : decidedText(request, verdict);
        tell(text, isFromDrawer ? text : null);
        // In this case removeTodayRow has already loaded the list again, and there is no response
        // with new counts to store.
        if (isGone) return;
        dispatch(homeActions.requestDecided({ account: account(), source, id, counts: result.waiting_on_you }));
        // Read after the dispatch, so the decided request is no longer meant to be among the
        // items.
        const left = getState().home.attention.data?.waiting_on_you?.to_decide;
        // `count` can be larger than the number of loaded items. With 4 items left and a count of
        // 9 the list is loaded again. With 4 of 4 there is nothing more to show, and with 5 of 9
        // enough are left.
        if (left && left.items.length < ENOUGH_REQUESTS && left.count > left.items.length) {
          void dispatch(loadHomePartAsync('attention'));
        }
      }, requestRowKey(request)),
    snooze: (item, hours) =>
      endFocusItem(item.id, focusRowKey(item), () => homeService.snooze(token(), item.id, hours), 'home_snoozed'),
    dismiss: (item, reason) =>
      endFocusItem(item.id, focusRowKey(item), () => homeService.dismiss(token(), item.id, reason), 'home_dismissed'),
    onStillAccurate: (item) =>
      void runTodayAction(async (isHere) => {
        const ask = () => homeService.stillAccurate(token(), item);
        await removeTodayRow({ part: 'review', rowKey: reviewRowKey(item), ask }, tools, isHere);
        if (!isHere()) return;
        tell(translator.__('home_review_marked'));
        // The subject type goes along with the id, so items of different types are told apart even
        // if their ids are equal.
        dispatch(homeActions.reviewItemDone({ account: account(), subjectType: item.subject_type, id: item.id }));
        void dispatch(loadHomePartAsync('review'));
      }, reviewRowKey(item)),
  };
}
