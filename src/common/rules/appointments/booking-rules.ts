/** What a specialist's `appointment_config` says about booking. */

export interface AppointmentConfig {
  /** Days ahead. */
  advanceBooking?: number;
  /** Minutes kept free after each appointment. */
  bufferTime?: number;
  sendReminders?: boolean;
  allowCancellations?: boolean;
  /** The least notice that a client must give. */
  cancellationPolicy?: { amount: number; unit: 'hours' | 'days' };
}

type Stored = AppointmentConfig | null | undefined;

/** A stored 0 allows today alone. */
export const bookingWindowOf = (config: Stored): number => config?.advanceBooking ?? 30;

export const bufferOf = (config: Stored): number => config?.bufferTime ?? 0;
