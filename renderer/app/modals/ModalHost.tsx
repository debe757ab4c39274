import type { ComponentType } from 'react';
import { useSelector } from 'react-redux';
import type { RootState } from '../../foundation/store/store';
import { isQaBuild } from '../../foundation/utils/buildSwitches';
import { lazyView } from '../lazyView';

interface HostedDialog {
  Dialog: ComponentType;
  /** A dialog that opens from its own state is always there. */
  isMounted: (state: RootState) => boolean;
}

const QaSimulator = lazyView(async () => (await import('./QaSimulatorModal')).QaSimulatorModalContainer);

/** The dialogs of the home page; a later one lies above an earlier one. A feature adds its own, each a `lazyView`. */
const dialogs: readonly HostedDialog[] = [{ Dialog: QaSimulator, isMounted: isQaBuild }];

function Hosted({ Dialog, isMounted }: HostedDialog) {
  return useSelector(isMounted) && <Dialog />;
}

export function ModalHost() {
  return dialogs.map((dialog, place) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the list never changes
    <Hosted key={place} {...dialog} />
  ));
}
