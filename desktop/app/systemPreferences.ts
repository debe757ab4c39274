import { EventEmitter } from 'node:events';

/** Linux has no privacy settings for devices: one that is there may be used. */
class SystemPreferences extends EventEmitter {
  getMediaAccessStatus = (_device: string): 'granted' => 'granted';
  askForMediaAccess = async (_device: string): Promise<boolean> => true;
}

export const systemPreferences = new SystemPreferences();
