import { formatAcceleratorLabel } from '../common/accelerators';

/** As people read them on their keyboard, once the page knows their language. */
export const copyLabel = () => formatAcceleratorLabel('CommandOrControl+C');
export const saveLabel = () => formatAcceleratorLabel('CommandOrControl+S');
export const copyLinkLabel = () => formatAcceleratorLabel('CommandOrControl+Shift+S');
