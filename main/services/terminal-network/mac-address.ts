/** The form in which MAC addresses are stored and compared: "44-19-b6-0a-1b-2c". */
export const normalizeMac = (mac: string): string => mac.trim().toLowerCase().replaceAll(/[:.]/g, '-');
