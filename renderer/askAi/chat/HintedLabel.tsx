import { Info } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';

/** The label of a menu entry, with an icon whose tooltip explains the entry. */
export function HintedLabel({ labelKey, hintKey }: { labelKey: string; hintKey: string }) {
  const hint = translator.__(hintKey);
  return (
    <>
      {translator.__(labelKey)}{' '}
      <span
        role="img"
        aria-label={hint}
        title={hint}
        style={{ marginInlineStart: 'var(--space-1)', verticalAlign: 'middle' }}
      >
        <Icon icon={Info} size={14} />
      </span>
    </>
  );
}
