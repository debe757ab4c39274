export interface NotificationPermission {
  getStatus(): Promise<string>;
  requestAuthorization(): Promise<string>;
  openSettings(): Promise<boolean>;
}

export function createNotificationPermission(_parts: {
  platform: NodeJS.Platform;
  loadAddon: () => unknown;
  openExternal: (address: string) => Promise<unknown>;
  kernelRelease: string;
}): NotificationPermission {
  return {
    getStatus: async () => 'unknown',
    requestAuthorization: async () => 'unknown',
    openSettings: async () => false,
  };
}

export function installNotificationPermissionHandlers(_permission: NotificationPermission): void {}
