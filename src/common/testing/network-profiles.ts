/** This computer's adapters, for tests of the terminal screens. */
import type { DisconnectedNic, HostNetworkProfile, HostNic } from '@main/bridge/types/terminal-network.types';

/** On the gym's network, with the internet. */
export const GYM_NIC: HostNic = {
  interfaceAlias: 'Ethernet',
  description: 'PCIe Gigabit Ethernet Controller',
  ipAddress: '192.168.1.10',
  subnetMask: '255.255.255.0',
  prefixLength: 24,
  gateway: '192.168.1.1',
  hasDefaultGateway: true,
  hadGateway: true,
  dhcpEnabled: true,
  isVirtual: false,
  isWireless: false,
  isPrivate: true,
};

/** A second adapter, prepared for a terminal at the factory address. */
export const TERMINAL_NIC: HostNic = {
  ...GYM_NIC,
  interfaceAlias: 'Ethernet 2',
  description: 'USB Gigabit Ethernet Adapter',
  ipAddress: '192.0.0.10',
  gateway: null,
  hasDefaultGateway: false,
  hadGateway: false,
  dhcpEnabled: false,
  isPrivate: false,
};

/** The same adapter before it is prepared. */
export const BROKEN_NIC: HostNic = {
  ...TERMINAL_NIC,
  ipAddress: '169.254.83.107',
  subnetMask: '255.255.0.0',
  prefixLength: 16,
  dhcpEnabled: true,
};

/** The same adapter, prepared but without its cable. */
export const UNPLUGGED_NIC: DisconnectedNic = {
  interfaceAlias: 'Ethernet 2',
  ipAddress: '192.0.0.10',
  subnetMask: '255.255.255.0',
  dhcpEnabled: false,
  isVirtual: false,
  hadGateway: false,
  status: 'Disconnected',
};

export const profileOf = (given: Partial<HostNetworkProfile> = {}): HostNetworkProfile => ({
  nics: [GYM_NIC],
  brokenNics: [],
  disconnectedNics: [],
  suggestedAlias: GYM_NIC.interfaceAlias,
  hasPendingTempIp: false,
  pendingTempIpAlias: null,
  ...given,
});
