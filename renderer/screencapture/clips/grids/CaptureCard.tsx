import { Film, Image, type LucideIcon, Pencil, Play } from 'lucide-react';
import { type ReactNode, useState } from 'react';
import controls from '../../../foundation/controls/controls.module.css';
import { Icon } from '../../../foundation/controls/Icon';
import { onSingleClick } from '../../../foundation/controls/onSingleClick';
import { Spinner } from '../../../foundation/controls/Spinner';
import { translator } from '../../../foundation/text/translator';
import styles from './grids.module.css';

interface CardButtonProps {
  icon?: LucideIcon;
  /** Key of the translated label. */
  label: string;
  /** Tooltip. The default is the label. */
  tip?: string;
  disabled?: boolean;
  onClick: () => void;
}

/** A small button of a card. Without an icon, it shows a spinner. */
export function CardButton({ icon, label, tip, disabled, onClick }: CardButtonProps) {
  const words = translator.__(label);
  return (
    <button
      type="button"
      className={`${controls.iconButton} ${controls.small}`}
      aria-label={words}
      title={tip ?? words}
      disabled={disabled}
      // Ignores the second click of a double click. It could cancel the upload that the first click has started.
      onClick={onSingleClick(onClick)}
    >
      {icon ? <Icon icon={icon} size={16} /> : <Spinner size={14} />}
    </button>
  );
}

export const EditableBadge = () => {
  const label = translator.__('clips_annotations_editable');
  return (
    <span role="img" aria-label={label} title={label}>
      <Icon icon={Pencil} size={13} />
    </span>
  );
};

interface CaptureCardProps {
  name: string;
  kind: 'video' | 'image';
  image?: string | null;
  isPlayable?: boolean;
  /** True while the capture is being deleted or restored. The card then ignores clicks. */
  isLeaving?: boolean;
  badges?: ReactNode;
  /** Called when the user clicks the card. Undefined when the card can't be opened. */
  onOpen?: () => void;
  openLabel?: string;
  openTip?: string;
  actions: ReactNode;
  /** Shown below the capture's name. */
  children?: ReactNode;
}

/** A card that shows a capture. A click anywhere except on the card's buttons opens the capture. */
export function CaptureCard(props: CaptureCardProps) {
  const { name, kind, image, isPlayable = false, isLeaving = false, badges, actions, children } = props;
  const { onOpen, openLabel = name, openTip } = props;
  const [broken, setBroken] = useState<string>();
  // The tooltip includes the name, because a long name is cut off on the card.
  const tip = [name, openTip].filter(Boolean).join('\n');
  return (
    <li className={styles.card} aria-busy={isLeaving} data-testid="capture-card">
      {onOpen && (
        <button
          type="button"
          className={styles.open}
          aria-label={openLabel}
          title={tip}
          onClick={onSingleClick(onOpen)}
        />
      )}
      <div className={styles.picture}>
        {!isPlayable && <Icon icon={kind === 'video' ? Film : Image} size={32} strokeWidth={1.25} />}
        {image && image !== broken && (
          <img
            src={image}
            alt={name}
            loading="lazy"
            decoding="async"
            draggable={false}
            onError={() => setBroken(image)}
          />
        )}
        {isPlayable && (
          <span className={styles.play}>
            <Icon icon={Play} size={18} fill="currentColor" />
          </span>
        )}
        {/* biome-ignore lint/a11y/noStaticElementInteractions: keyboard users have the card's button */}
        {/* biome-ignore lint/a11y/useKeyWithClickEvents: keyboard users have the card's button */}
        <span className={styles.badges} onClick={onOpen && onSingleClick(onOpen)}>
          {badges}
        </span>
      </div>
      <div className={styles.caption}>
        <span className={styles.name} dir="auto" title={name}>
          {name}
        </span>
        <span className={styles.actions}>{actions}</span>
      </div>
      {children}
    </li>
  );
}
