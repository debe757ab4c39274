/*
 * Shows the title, a hint and the buttons for cancelling or applying a crop; it keeps no state and
 * leaves both actions to its parent.
 */
import { Check, Crop, X } from 'lucide-react';
import { memo } from 'react';
import { Icon } from '../../renderer/foundation/controls/Icon';
import { translator } from '../../renderer/foundation/text/translator';
import { ActionButton } from '../controls/ActionButton';
import styles from '../controls/bars.module.css';

interface CropBarProps {
  /**
   * In `ImageEditor`, this removes the crop from the document and returns to the select tool.
   */
  onCancel: () => void;
  /**
   * In `ImageEditor`, this makes the cropped rendering the new base picture.
   */
  onApply: () => void;
}

/** Replaces the toolbar while the user adjusts a crop. */
export const CropBar = memo(({ onCancel, onApply }: CropBarProps) => (
  <header className={styles.bar}>
    <h1 className={styles.title}>
      <Icon icon={Crop} size={16} />
      {translator.__('clips_editor_crop_title')}
    </h1>
    <p className={styles.hint}>{translator.__('clips_editor_crop_hint')}</p>
    <div className={styles.actions}>
      <ActionButton icon={X} text={translator.__('clips_editor_cancel')} onClick={onCancel} />
      <ActionButton icon={Check} text={translator.__('clips_editor_crop_apply')} look="primary" onClick={onApply} />
    </div>
  </header>
));
