import type { DrivePanelModel } from '../panel/drivePanelModel';

/* Not built yet: draws nothing. */
export function DriveSharingDialog(_props: { model: DrivePanelModel }) {
  return null;
}
