/*
 * Wraps two Ask AI components so that their code is imported separately, and renders each only
 * when its settings in the store allow it.
 */
import { useSelector } from 'react-redux';
import type { AskAiComposerAssistProps } from '../../askAi/assist/AskAiComposerAssist';
import type { AskAiPrivateNudgeProps } from '../../askAi/assist/AskAiPrivateNudge';
import { Lazy, LazyComponent } from '../../conversation/body/markdown/LazyComponent';
import type { RootState } from '../../foundation/store/store';

/** Help from Ask AI while the user is writing. Loaded only if the user has Ask AI. */
const assist = new LazyComponent(async () => {
  return (await import('../../askAi/assist/AskAiComposerAssist')).AskAiComposerAssist;
});
const nudge = new LazyComponent(async () => (await import('../../askAi/assist/AskAiPrivateNudge')).AskAiPrivateNudge);

export function WritingHelp(props: AskAiComposerAssistProps) {
  // One of the two settings is enough here, whereas the nudge needs both of its own.
  const isThere = useSelector(({ askAi }: RootState) => askAi.composerAssistEnabled || askAi.smartRepliesEnabled);
  return isThere && <Lazy of={assist} props={props} until={null} />;
}

export function PrivateNudge(props: AskAiPrivateNudgeProps) {
  const isThere = useSelector(({ askAi }: RootState) => askAi.available && askAi.summariesEnabled);
  // An empty draft gives false, which React renders as nothing, so the nudge appears only once
  // there is text.
  return isThere && props.draftHtml !== '' && <Lazy of={nudge} props={props} until={null} />;
}
