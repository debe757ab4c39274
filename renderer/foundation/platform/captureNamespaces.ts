import {
  type ScreencaptureNamespace,
  screencaptureFallbacks,
  type ZozuriNamespace,
  zozuriFallbacks,
} from '../../../common/bridgeFallbacks';
import { getBridge } from './getBridge';

type Operation = (...values: unknown[]) => unknown;

/**
 * Returns all operations of a namespace. Each calls the bridge, or returns a fixed value if the bridge lacks this
 * operation.
 */
function withFallbacks<Namespace extends object>(
  ofBridge: () => Partial<Namespace> | undefined,
  fallbacks: Namespace,
): Namespace {
  const operations = Object.entries(fallbacks as Record<string, Operation>).map(([name, fallback]) => {
    const operation: Operation = (...values) => {
      const offered = (ofBridge() as Record<string, Operation> | undefined)?.[name];
      return (offered ?? fallback)(...values);
    };
    return [name, operation] as const;
  });
  return Object.fromEntries(operations) as Namespace;
}

export const zozuri: ZozuriNamespace = withFallbacks(() => getBridge()?.zozuri, zozuriFallbacks);
export const screencapture: ScreencaptureNamespace = withFallbacks(
  () => getBridge()?.screencapture,
  screencaptureFallbacks,
);
