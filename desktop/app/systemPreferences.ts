import { EventEmitter } from 'node:events';

/** Linux has no privacy settings for cameras and microphones, so access is always granted. */
class SystemPreferences extends EventEmitter {
  getMediaAccessStatus = (_device: string): 'granted' => 'granted';
  askForMediaAccess = async (_device: string): Promise<boolean> => true;
}

export const systemPreferences = new SystemPreferences();
