import type { DrivePanelModel } from '../panel/drivePanelModel';

/* Not built yet: draws nothing. */
export function DrivePreviewModal(_props: { model: DrivePanelModel }) {
  return null;
}
