import { useState } from 'react';
import { useDispatch, useSelector } from 'react-redux';
import { editorHtmlToMarkup } from '../../foundation/messageText/editorHtml';
import type { AppDispatch, RootState } from '../../foundation/store/store';
import { askInChatAsync } from '../chat/askInChatAsync';
import type { AskAiChatAccount } from '../chat/toAskAiAgentPerson';
import { selectAskAiSummariesOffered, selectAskAiUnreadDigestOffered } from '../dock/dockSelectors';
import { AskAiPrivateNudgeStrip } from './AskAiPrivateNudgeStrip';
import { detectPrivateAsk } from './detectPrivateAsk';

export interface AskAiPrivateNudgeProps {
  draftHtml: string;
  roomId: number | null;
  threadRootId?: number | null;
  /** Called when the user clicks to ask privately, so that the question can be removed from the text field. */
  onAskedPrivately: () => void;
}

/**
 * Shown when the user is about to ask the assistant for a summary in a chat, where everyone would see it. Offers to ask
 * privately instead.
 */
export function AskAiPrivateNudge(props: AskAiPrivateNudgeProps) {
  const { draftHtml, roomId, threadRootId = null, onAskedPrivately } = props;
  const dispatch = useDispatch<AppDispatch>();
  const account = useSelector(({ auth }: RootState) => auth.conf.AskAiChatAccount as AskAiChatAccount | null);
  const canSummarize = useSelector(selectAskAiSummariesOffered);
  const canCatchUp = useSelector(selectAskAiUnreadDigestOffered) && threadRootId === null;
  const place = `${roomId}:${threadRootId}`;
  const [dismissed, setDismissed] = useState<string | null>(null);

  const ask = account && canSummarize ? detectPrivateAsk(editorHtmlToMarkup(draftHtml).body, Number(account.id)) : null;
  if (!ask && dismissed) setDismissed(null);
  if (!ask || !roomId || dismissed === place) return null;
  const verb = ask.verb === 'catch_up' && canCatchUp ? 'catch_up' : 'summarize';
  const askPrivately = () => {
    void dispatch(askInChatAsync({ verb, roomId, threadRootId, question: ask.question }));
    onAskedPrivately();
  };
  return <AskAiPrivateNudgeStrip verb={verb} onAsk={askPrivately} onDismiss={() => setDismissed(place)} />;
}
