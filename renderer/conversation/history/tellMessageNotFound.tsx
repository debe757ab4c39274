import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

/** Says why a jump led nowhere: the message is gone, or the server could not be asked for it. */
export function tellMessageNotFound(isRead = true): void {
  const words = (
    <>
      <Icon icon={TriangleAlert} size={16} /> {translator.__(isRead ? 'message_not_found' : 'chat_history_load_failed')}
    </>
  );
  showToast(words, 'error');
}
