import { formatAcceleratorLabel } from '../common/accelerators';

/** Functions instead of constants, because key names depend on the language, which is loaded later. */
export const copyLabel = () => formatAcceleratorLabel('CommandOrControl+C');
export const saveLabel = () => formatAcceleratorLabel('CommandOrControl+S');
export const copyLinkLabel = () => formatAcceleratorLabel('CommandOrControl+Shift+S');
