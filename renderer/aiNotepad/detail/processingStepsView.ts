/**
 * Maps a processing stage to one of four steps. The order of `steps` matters, because earlier
 * places count as done and later ones as next.
 */
const steps = ['saving', 'reading', 'summary', 'action_items'] as const;
export type ProcessingStep = (typeof steps)[number];

export interface ProcessingStepsState {
  current: ProcessingStep;
  /** True when the server reports that processing has stalled. */
  stuck: boolean;
  steps: Array<{ step: ProcessingStep; state: 'done' | 'current' | 'next' }>;
}

function currentStep(stage: string | null | undefined, partsReady: readonly string[]): ProcessingStep {
  if (stage === 'transcribing' || stage === 'chunking') return 'reading';
  if (stage === 'summarizing') return partsReady.includes('summary') ? 'action_items' : 'summary';
  // Any other stage, also null or undefined, counts as the first step.
  return 'saving';
}

export function processingStepsView(
  stage: string | null | undefined,
  stuck: boolean | undefined,
  partsReady: readonly string[] = [],
): ProcessingStepsState {
  const current = currentStep(stage, partsReady);
  // Example: "summarizing" with "summary" ready gives place 3, so the three steps before it are
  // done.
  const at = steps.indexOf(current);
  return {
    current,
    stuck: stuck === true,
    steps: steps.map((step, place) => ({ step, state: place < at ? 'done' : place === at ? 'current' : 'next' })),
  };
}
