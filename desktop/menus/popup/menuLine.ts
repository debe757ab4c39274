import { nativeImage } from '../../app/nativeImage';
import { acceleratorText } from '../accelerator';
import type { MenuItem } from '../Menu';
import { readMenuLabel } from '../menuLabel';
import type { MenuLine } from './menuPage';

/** Twice the shown size, for dense screens. */
const ICON_HEIGHT = 32;

function iconAddress(icon: MenuItem['icon']): string {
  const image = typeof icon === 'string' ? nativeImage.createFromPath(icon) : icon;
  if (!image || image.isEmpty()) return '';
  return (image.getSize().height > ICON_HEIGHT ? image.resize({ height: ICON_HEIGHT }) : image).toDataURL();
}

export function menuLine(item: MenuItem): MenuLine {
  const { type, enabled, checked, submenu, accelerator, sublabel, icon } = item;
  return {
    kind: type === 'separator' || type === 'header' ? type : 'item',
    ...readMenuLabel(item.label),
    detail: sublabel,
    keys: accelerator ? acceleratorText(accelerator) : '',
    isEnabled: enabled,
    mark: type === 'checkbox' ? 'check' : type === 'radio' ? 'radio' : 'none',
    isMarked: checked,
    icon: iconAddress(icon),
    hasSubmenu: submenu !== null,
  };
}
