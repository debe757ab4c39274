/*
 * Turns a menu item into plain strings, numbers and booleans from which a menu line can be drawn,
 * with the label parsed and the key names translated.
 */
import { translateKeyNames } from '../../../common/keyNames';
import { systemLocale } from '../../app/locale';
import { acceleratorText } from '../accelerator';
import type { MenuItem } from '../Menu';
import { readMenuLabel } from '../menuLabel';
import { smallIcon } from '../smallIcon';
import type { MenuLine } from './menuPage';

/** In pixels. This is twice the displayed height, for high-resolution screens. */
const ICON_HEIGHT = 32;

export function menuLine(item: MenuItem): MenuLine {
  const { type, enabled, checked, submenu, accelerator, sublabel, icon } = item;
  // A checkbox gives kind 'item' with mark 'check'. The icon becomes a data URL, and of the
  // submenu only its presence is kept.
  return {
    kind: type === 'separator' || type === 'header' ? type : 'item',
    ...readMenuLabel(item.label),
    detail: sublabel,
    keys: accelerator ? translateKeyNames(acceleratorText(accelerator), systemLocale()) : '',
    isEnabled: enabled,
    mark: type === 'checkbox' ? 'check' : type === 'radio' ? 'radio' : 'none',
    isMarked: checked,
    icon: smallIcon(icon, ICON_HEIGHT)?.toDataURL() ?? '',
    hasSubmenu: submenu !== null,
  };
}
