import { Button } from '@mantine/core';
import { Download } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';

interface DownloadButtonProps {
  /** Nothing shows without one. */
  onDownload: (() => void) | null;
  /** For a dark ground. */
  light?: boolean;
}

export function DownloadButton({ onDownload, light = false }: DownloadButtonProps) {
  if (!onDownload) return null;
  return (
    <Button
      variant="outline"
      size="xs"
      color={light ? 'white' : undefined}
      leftSection={<Icon icon={Download} size={16} />}
      onClick={onDownload}
    >
      {translator.__('download_word')}
    </Button>
  );
}
