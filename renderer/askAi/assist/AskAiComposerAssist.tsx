/*
 * Decides from the store whether a message field gets AI writing help. AskAiComposerAssist gathers
 * the account, the offered modes and whether a reply can be suggested, then hands them to
 * ComposerAssistMenu together with a key for the place. Without an account, or with neither modes
 * nor suggestions, nothing is rendered.
 */
import { shallowEqual, useSelector } from 'react-redux';
import { selectAccountKey } from '../../foundation/session/sessionLife';
import type { RootState } from '../../foundation/store/store';
import { offeredAssistModes } from './assistModes';
import { ComposerAssistMenu } from './ComposerAssistMenu';
import type { AssistReplyContext } from './requestWritingHelp';

export interface AskAiComposerAssistProps {
  context: AssistReplyContext | null;
  /** Identifies the text field and its chat. */
  editorKey: string;
  draftHtml: string;
  onReplaceDraft: (html: string) => void;
  previewHostId: string;
  disabled?: boolean;
}

function canSuggestFor({ askAi }: RootState, context: AssistReplyContext | null): boolean {
  if (!context || !askAi.smartRepliesEnabled) return false;
  // A room needs only the smart replies switch. A thread must also be listed in
  // replyContextScopes, and a missing list counts as no.
  return context.scope === 'room' || askAi.replyContextScopes?.includes('thread') === true;
}

/** The AI writing help of a message field. Shows nothing if the company has not enabled it. */
export function AskAiComposerAssist({ editorKey, disabled = false, ...props }: AskAiComposerAssistProps) {
  const { context } = props;
  const account = useSelector(selectAccountKey);
  // offeredAssistModes builds a new array on each call, so without shallowEqual an unrelated store
  // change would render this again.
  const modes = useSelector(({ askAi }: RootState) => offeredAssistModes(askAi), shallowEqual);
  const canSuggest = useSelector((state: RootState) => canSuggestFor(state, context));
  if (!account || (modes.length === 0 && !canSuggest)) return null;
  // Changing the account, the field or the context gives a different key. JSON keeps the three
  // parts apart, whatever characters they contain.
  const place = JSON.stringify([account, editorKey, context]);
  return <ComposerAssistMenu {...props} place={place} modes={modes} canSuggest={canSuggest} disabled={disabled} />;
}
