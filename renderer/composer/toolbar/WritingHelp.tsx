import { useSelector } from 'react-redux';
import type { AskAiComposerAssistProps } from '../../askAi/assist/AskAiComposerAssist';
import type { AskAiPrivateNudgeProps } from '../../askAi/assist/AskAiPrivateNudge';
import { Late, LateComponent } from '../../conversation/body/markdown/LateComponent';
import type { RootState } from '../../foundation/store/store';

/** Help from Ask AI while the user is writing. Loaded only if the user has Ask AI. */
const assist = new LateComponent(async () => {
  return (await import('../../askAi/assist/AskAiComposerAssist')).AskAiComposerAssist;
});
const nudge = new LateComponent(async () => (await import('../../askAi/assist/AskAiPrivateNudge')).AskAiPrivateNudge);

export function WritingHelp(props: AskAiComposerAssistProps) {
  const isThere = useSelector(({ askAi }: RootState) => askAi.composerAssistEnabled || askAi.smartRepliesEnabled);
  return isThere && <Late of={assist} props={props} until={null} />;
}

export function PrivateNudge(props: AskAiPrivateNudgeProps) {
  const isThere = useSelector(({ askAi }: RootState) => askAi.available && askAi.summariesEnabled);
  return isThere && props.draftHtml !== '' && <Late of={nudge} props={props} until={null} />;
}
