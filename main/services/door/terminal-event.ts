/** What a terminal posts, and where. */

export const EVENT_SERVER_PORT = 8081;
export const EVENT_PATH = '/hikvision/events';

export interface TerminalEventNotification {
  /** The sender's own claim: anybody can write any address here. */
  ipAddress?: string;
  dateTime?: string;
  eventType?: string;
  AccessControllerEvent?: {
    majorEventType?: number;
    subEventType?: number;
    employeeNoString?: string;
    serialNo?: number;
    frontSerialNo?: number;
    currentVerifyMode?: string;
    deviceName?: string;
  };
}

export interface ReceivedEvent {
  event: TerminalEventNotification;
  /** Where the post really came from. */
  socketIp: string | undefined;
  receivedAt: number;
}
