/** Names the differences between two USB paths. */
import type { UsbChangeKind } from '@main/bridge/types/terminal-status.types';
import {
  describeUsbPath,
  isCompleteUsbPath,
  usbAdapterModel,
  usbAdapterSerial,
  usbController,
  usbHubs,
  usbModelLabel,
  usbPathKey,
  usbPortsOfPath,
  usbVendorOf,
  type UsbHub,
  type UsbPath,
} from './usb-path';

export interface UsbPathDifference {
  tipo: 'distinto';
  cambios: UsbChangeKind[];
  concentradoresNuevos: string[];
  antes: string;
  ahora: string;
}

export type UsbPathComparison = { tipo: 'igual' } | { tipo: 'sin-datos' } | UsbPathDifference;

function sameUsbAdapter(before: UsbPath, after: UsbPath): boolean {
  const [modelBefore, modelAfter] = [before, after].map(usbAdapterModel);
  if (!modelBefore || !modelAfter) return before[0]?.id.toUpperCase() === after[0]?.id.toUpperCase();
  const [serialBefore, serialAfter] = [before, after].map(usbAdapterSerial);
  return modelBefore === modelAfter && (!serialBefore || !serialAfter || serialBefore === serialAfter);
}

/** Each of `others` accounts for one hub of its model. */
function hubsMissingFrom(others: readonly UsbHub[], hubs: readonly UsbHub[]): UsbHub[] {
  const unmatched = others.map(({ modelo }) => modelo);
  return hubs.filter(({ modelo }) => {
    const index = unmatched.indexOf(modelo);
    if (index !== -1) unmatched.splice(index, 1);
    return index === -1;
  });
}

/**
 * One physical hub shows another product id at each speed, with the same container and vendor. Takes such pairs out of
 * both lists, and answers whether there was one.
 */
function pairSpeedChanges(added: UsbHub[], removed: UsbHub[]): boolean {
  const count = added.length;
  for (const hub of added.toReversed()) {
    const isSameHub = ({ aparato, modelo }: UsbHub) =>
      aparato !== null && aparato === hub.aparato && usbVendorOf(modelo) === usbVendorOf(hub.modelo);
    if (added.filter(isSameHub).length !== 1 || removed.filter(isSameHub).length !== 1) continue;
    added.splice(added.indexOf(hub), 1);
    removed.splice(removed.findIndex(isSameHub), 1);
  }
  return added.length < count;
}

/** The port on the root hub changes with the speed, so it says nothing about where the plug is. */
const portsBelowRoot = (hops: UsbPath) => usbPortsOfPath(hops).slice(1).join();
const controllerId = (hops: UsbPath) => usbController(hops)?.id.toUpperCase();

export function compareUsbPaths(before: UsbPath, after: UsbPath): UsbPathComparison {
  if (!isCompleteUsbPath(before) || !isCompleteUsbPath(after)) return { tipo: 'sin-datos' };
  if (usbPathKey(before) === usbPathKey(after)) return { tipo: 'igual' };

  const added = hubsMissingFrom(usbHubs(before), usbHubs(after));
  const removed = hubsMissingFrom(usbHubs(after), usbHubs(before));
  const speedChanged = pairSpeedChanges(added, removed);

  const cambios: UsbChangeKind[] = [];
  if (!sameUsbAdapter(before, after)) cambios.push('adapter');
  if (controllerId(before) !== controllerId(after)) cambios.push('controller');
  if (added.length > 0) cambios.push('hub-added');
  if (removed.length > 0) cambios.push('hub-removed');
  if (speedChanged) cambios.push('speed');
  if (cambios.length === 0 || (speedChanged && portsBelowRoot(before) !== portsBelowRoot(after))) cambios.push('port');
  return {
    tipo: 'distinto',
    cambios,
    concentradoresNuevos: added.map(({ modelo }) => usbModelLabel(modelo)),
    antes: describeUsbPath(before),
    ahora: describeUsbPath(after),
  };
}
