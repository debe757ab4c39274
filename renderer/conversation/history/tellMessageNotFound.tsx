import { TriangleAlert } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';
import { showToast } from '../../foundation/utils/showToast';

export function tellMessageNotFound(): void {
  const words = (
    <>
      <Icon icon={TriangleAlert} size={16} /> {translator.__('message_not_found')}
    </>
  );
  showToast(words, 'error');
}
