/**
 * Describes a virtual X display that runs until `stop` is called.
 */
export interface VirtualDisplay {
  display: string;
  stop: () => void;
}
export function startVirtualDisplay(options?: { size?: string }): Promise<VirtualDisplay>;
