import { formatAcceleratorLabel } from '../common/accelerators';

/** These labels are functions, because key names depend on the language, which loads after this module. */
export const copyLabel = () => formatAcceleratorLabel('CommandOrControl+C');
export const saveLabel = () => formatAcceleratorLabel('CommandOrControl+S');
export const copyLinkLabel = () => formatAcceleratorLabel('CommandOrControl+Shift+S');
