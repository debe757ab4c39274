import { Button } from '@mantine/core';
import { FileInput, Users } from 'lucide-react';
import { Icon } from '../../foundation/controls/Icon';
import { translator } from '../../foundation/text/translator';

interface MemberImportLinkProps {
  /** True for a button that copies another room's members, false for one that imports a list. */
  copy?: boolean;
  disabled?: boolean;
  describedBy?: string;
  onClick: () => void;
}

export function MemberImportLink({ copy = false, disabled = false, describedBy, onClick }: MemberImportLinkProps) {
  return (
    <Button
      variant="subtle"
      size="compact-sm"
      // Aligns the button's icon with the text above and below.
      ms="calc(-1 * var(--space-2))"
      leftSection={<Icon icon={copy ? Users : FileInput} size={16} />}
      aria-describedby={describedBy}
      disabled={disabled}
      onClick={onClick}
    >
      {translator.__(copy ? 'chat_import_link_copy' : 'chat_import_link')}
    </Button>
  );
}
