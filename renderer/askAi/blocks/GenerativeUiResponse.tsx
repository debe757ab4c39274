import type { AskAiUiResponse } from '../records/askAiRecords';
import styles from './blocks.module.css';
import { type GenerativeUiActions, GenerativeUiBlock } from './GenerativeUiBlock';

interface GenerativeUiResponseProps extends GenerativeUiActions {
  ui: AskAiUiResponse;
}

/** The parts of an answer that are drawn as controls, one below the other. */
export function GenerativeUiResponse({ ui: { components = [] }, ...actions }: GenerativeUiResponseProps) {
  if (components.length === 0) return null;
  return (
    <div className={styles.parts}>
      {components.map((component, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the parts of an answer never change places
        <GenerativeUiBlock key={index} component={component} place={String(index)} {...actions} />
      ))}
    </div>
  );
}
