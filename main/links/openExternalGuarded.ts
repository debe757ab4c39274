import { dialog, shell } from 'electron';
import { messageOf } from '../../common/messageOf';
import { hostLog } from '../hostLog';
import { hostTranslator, translateFormat } from '../hostTranslator';

/** Opens addresses with the program that the operating system has registered for their scheme. */
export interface ExternalOpener {
  openExternal(address: string): Promise<unknown>;
  /** Returns true when the user agrees to open this address in another program. */
  confirm(address: URL): Promise<boolean>;
}

const EXTERNAL_DIRECT_SCHEMES: ReadonlySet<string> = new Set(['http:', 'https:', 'mailto:', 'tel:']);

/** Links with these schemes could open files, run scripts or start parts of the system with harmful arguments. */
const EXTERNAL_BLOCKED_SCHEMES: ReadonlySet<string> = new Set([
  'file:',
  'javascript:',
  'vbscript:',
  'data:',
  'blob:',
  'about:',
  'chrome:',
  'devtools:',
  'smb:',
  'afp:',
  'nfs:',
  'ftp:',
  'search-ms:',
  'ms-msdt:',
  'ms-officecmd:',
]);

const SHOWN_LENGTH = 300;

export const defaultExternalOpener: ExternalOpener = {
  openExternal: (address) => shell.openExternal(address),
  async confirm({ protocol, href }) {
    const { response } = await dialog.showMessageBox({
      type: 'question',
      message: translateFormat('link_other_app', { kind: protocol.slice(0, -1) }),
      detail: href.length > SHOWN_LENGTH ? `${href.slice(0, SHOWN_LENGTH)}…` : href,
      buttons: [hostTranslator.__('chat_card_open'), hostTranslator.__('cancel_word')],
      defaultId: 0,
      cancelId: 1,
    });
    return response === 0;
  },
};

async function isAgreedTo(address: URL, opener: ExternalOpener): Promise<boolean> {
  if (EXTERNAL_DIRECT_SCHEMES.has(address.protocol)) return true;
  const agrees = await opener.confirm(address).catch((error) => {
    hostLog.error(`[navigationGuard] confirm failed: ${messageOf(error)}`);
    return false;
  });
  if (!agrees) hostLog.info(`[navigationGuard] user declined ${address.protocol} link`);
  return agrees;
}

/**
 * Opens an address outside the app. Unless it is a web, e-mail or phone link, the user is asked first. Returns false
 * when the scheme is blocked or the user declines.
 */
export async function openExternalGuarded(
  address: string,
  opener: ExternalOpener = defaultExternalOpener,
): Promise<boolean> {
  const target = URL.parse(address);
  if (!target || EXTERNAL_BLOCKED_SCHEMES.has(target.protocol)) {
    hostLog.warn(`[navigationGuard] blocked external open of scheme ${target?.protocol ?? '(unparseable)'}`);
    return false;
  }
  if (!(await isAgreedTo(target, opener))) return false;
  // Not awaited, because the other program may take long to open.
  opener.openExternal(target.href).catch((error) => {
    hostLog.error(`[navigationGuard] shell.openExternal failed: ${messageOf(error)}`);
  });
  return true;
}
