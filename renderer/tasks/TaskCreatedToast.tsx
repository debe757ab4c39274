import controls from '../foundation/controls/controls.module.css';
import { onSingleClick } from '../foundation/controls/onSingleClick';
import { splitTranslation } from '../foundation/text/translateFormat';
import { translator } from '../foundation/text/translator';

interface TaskCreatedToastProps {
  /** Translation key of the message. `{{task}}` in the message is replaced by the link to the task. */
  textKey?: string;
  onView: () => void;
}

export function TaskCreatedToast({ textKey = 'create_task_created', onView }: TaskCreatedToastProps) {
  const { before, after } = splitTranslation(textKey, 'task');
  return (
    <span data-testid="task-created-toast">
      {before}
      <button type="button" className={controls.link} onClick={onSingleClick(onView)}>
        {translator.__('create_task_link_word')}
      </button>
      {after}
    </span>
  );
}
