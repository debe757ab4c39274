import type { BrowserWindow } from 'electron';

export interface UpdaterHost {
  getMainWindow: () => BrowserWindow | null;
  showMainWindow: (reason: string) => void;
  setIsQuitting: (on: boolean) => void;
  buildEnv: string;
  autoUpdateEnabled: boolean;
  isProduction: boolean;
  currentVersion: string;
  isRecordingActive: () => boolean;
  beforeUnattendedRestart: () => void;
  unattendedRestartCancelled: () => void;
}

export function configureUpdater(_host: UpdaterHost): void {}
