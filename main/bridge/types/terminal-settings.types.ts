/** A terminal's own settings, as it reports them. A text that it leaves out is empty. */

export interface TerminalCredentials {
  username: string;
  password: string;
}

export interface ProbeResult {
  /** Something answered HTTP at the address. */
  reachable: boolean;
  isIsapiDevice: boolean;
  /** Only when credentials were given and accepted. */
  deviceInfo?: { deviceName: string; model: string; serialNumber: string; macAddress: string; firmwareVersion: string };
  /** Only when credentials were refused: whether it is because the terminal has no password yet. */
  neverActivated?: boolean;
}

export interface NetworkConfig {
  ipAddress: string;
  subnetMask: string;
  gateway: string | null;
  /** "static" or "dynamic". */
  addressingType: string;
}

export interface EventHostConfig {
  ipAddress: string;
  portNo: number;
  url: string;
  protocolType: string;
  parameterFormatType: string;
}

export interface DeviceTime {
  timeMode: string;
  localTime: string;
  timeZone: string;
}
