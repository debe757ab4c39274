import type { AskAiUiResponse } from '../records/askAiRecords';
import styles from './blocks.module.css';
import { type GenerativeUiActions, GenerativeUiBlock } from './GenerativeUiBlock';

interface GenerativeUiResponseProps extends GenerativeUiActions {
  ui: AskAiUiResponse;
}

/** Displays the components of an answer, such as charts, tables and forms. */
export function GenerativeUiResponse({ ui: { components = [] }, ...actions }: GenerativeUiResponseProps) {
  if (components.length === 0) return null;
  return (
    <div className={styles.parts}>
      {components.map((component, index) => (
        // biome-ignore lint/suspicious/noArrayIndexKey: the components of an answer never change their order
        <GenerativeUiBlock key={index} component={component} place={String(index)} {...actions} />
      ))}
    </div>
  );
}
