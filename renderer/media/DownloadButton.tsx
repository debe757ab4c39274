import { Button } from '@mantine/core';
import { Download, X } from 'lucide-react';
import { Icon } from '../foundation/controls/Icon';
import { translator } from '../foundation/text/translator';
import type { ViewerDownload } from './useViewerDownload';

interface DownloadButtonProps {
  /** When this is null, the button is hidden. */
  download: ViewerDownload | null;
  /** True for a button on a dark background. */
  light?: boolean;
}

/** Downloads the displayed file. During the download, a click cancels it. */
export function DownloadButton({ download, light = false }: DownloadButtonProps) {
  if (!download) return null;
  const { percent, start, stop } = download;
  const isRunning = percent > 0;
  return (
    <Button
      variant={light ? 'outline' : 'default'}
      size="xs"
      color="white"
      leftSection={<Icon icon={isRunning ? X : Download} size={16} />}
      title={isRunning ? translator.__('media_stop_download') : undefined}
      onClick={isRunning ? stop : start}
    >
      {isRunning ? `${percent}%` : translator.__('download_word')}
    </Button>
  );
}
