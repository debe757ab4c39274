import { KV } from '../KV';
import { tabUserId } from './tabUserId';

const text = (key: string) => localStorage.getItem(key);
const isOn = (key: string) => text(key) !== 'false';
const isExplicitlyOn = (key: string) => text(key) === 'true';

/** The user's session and the feature switches in localStorage. Most switches are on unless their value is "false". */
export class AppNav {
  readonly Domain = (text('domain') ?? '').toLowerCase();
  readonly Username = text('username') ?? '';
  readonly KM_Version = text('KM_Version');
  readonly OldLoginId = text('OldLoginId');
  readonly SocketURL = text('SocketURL');
  readonly SessionId = text('SessionId');
  readonly RefreshToken = text('RefreshToken');
  readonly SessionHash = text('SessionHash');
  readonly UserID = tabUserId() ?? text('UserID');
  readonly useAiNotepad = isOn('useAiNotepad');
  readonly useClips = isOn('useClips');
  readonly useDrive = isOn('useDrive');
  readonly useDriveChat = isOn('useDriveChat');
  readonly useDriveEdit = isOn('useDriveEdit');
  readonly useDriveTidy = isOn('useDriveTidy');
  readonly driveTidyFixture = isExplicitlyOn('driveTidyFixture');
  readonly useDriveDuplicates = isOn('useDriveDuplicates');
  readonly driveDuplicatesFixture = isExplicitlyOn('driveDuplicatesFixture');
  readonly openChatLinksInApp = isOn('openChatLinksInApp');
  readonly useFloatingHoverToolbar = isOn('useFloatingHoverToolbar');

  /**
   * Returns cached values, which include all changes made with `Set` and `Delete`. Create a new `AppNav` to see changes
   * that were written to localStorage directly.
   */
  static Get(): AppNav {
    KV.AppConf ??= new AppNav();
    return KV.AppConf as AppNav;
  }

  static Set(key: string, value: string): void {
    localStorage.setItem(key, value);
    KV.AppConf = new AppNav();
  }

  static Delete(key: string): void {
    localStorage.removeItem(key);
    KV.AppConf = new AppNav();
  }
}
