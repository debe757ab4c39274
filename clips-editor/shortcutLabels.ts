import { formatAcceleratorLabel } from '../common/accelerators';

/** Functions, because the names of keys depend on the language, which the page learns late. */
export const copyLabel = () => formatAcceleratorLabel('CommandOrControl+C');
export const saveLabel = () => formatAcceleratorLabel('CommandOrControl+S');
export const copyLinkLabel = () => formatAcceleratorLabel('CommandOrControl+Shift+S');
