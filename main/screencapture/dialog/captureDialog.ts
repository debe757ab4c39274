/*
 * Creates the one dialog manager that its importers share.
 */
import { CaptureDialogManager } from './CaptureDialogManager';

export const captureDialog = new CaptureDialogManager();
