/*
 * Shows how far the AI has got with a note: a headline, a hint and the list of steps. The parent
 * passes in the finished view state, and this code only chooses icons and texts for it. When
 * processing is stuck, the headline and hint change and a retry button can appear.
 */
import { Circle, CircleCheck, CircleDot, Hourglass } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { Spinner } from '../../foundation/controls/Spinner';
import { translator } from '../../foundation/text/translator';
import { RetryButton } from './artifactPlaceholders';
import styles from './ProcessingSteps.module.css';
import type { ProcessingStep, ProcessingStepsState } from './processingStepsView';

interface ProcessingStepsProps {
  /**
   * `current` names the step for the headline, while each entry of `steps` carries its own state
   * for the list.
   */
  view: ProcessingStepsState;
  /** Lets the AI process the note again. */
  onRetry?: () => void;
  /**
   * When false, the retry button stays visible but is disabled.
   */
  isOnline?: boolean;
}

/**
 * The keys must match the states of the steps, because the list looks up its icons here.
 */
const marks = { done: CircleCheck, current: CircleDot, next: Circle };
const labelOf = (step: ProcessingStep) => translator.__(`ai_notepad_step_${step}`);

export function ProcessingSteps({ view: { current, stuck, steps }, onRetry, isOnline = true }: ProcessingStepsProps) {
  return (
    <div className={styles.box} role="status" data-stuck={stuck || undefined} data-testid="notepad-steps">
      <p className={styles.head}>
        {stuck ? <Icon icon={Hourglass} size={16} /> : <Spinner size={16} />}
        {stuck ? translator.__('ai_notepad_steps_stuck') : labelOf(current)}
      </p>
      <p className={styles.hint}>{translator.__(stuck ? 'ai_notepad_steps_stuck_hint' : 'ai_notepad_steps_hint')}</p>
      <ol aria-label={translator.__('ai_notepad_steps_aria')}>
        {steps.map(({ step, state }) => (
          <li key={step} data-step={step} data-state={state} aria-current={state === 'current' ? 'step' : undefined}>
            <Icon icon={marks[state]} size={16} />
            {labelOf(step)}
          </li>
        ))}
      </ol>
      {stuck && onRetry && <RetryButton isOnline={isOnline} onRetry={onRetry} />}
    </div>
  );
}
