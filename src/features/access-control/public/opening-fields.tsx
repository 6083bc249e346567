/** What an operator says before opening a door by hand: why and, where this computer has several doors, which one. */
import type { Control } from 'react-hook-form';
import { compareSpanish } from '@/common/text/collation';
import { SelectField, SelectItem } from '@/common/ui/fields/select-field';
import { FormField } from '@/common/ui/forms/form';
import type { TerminalPresence } from '@main/bridge/types/terminal-status.types';
import { presenceBadge } from '../status/presence-badges';
import { useTerminalStatusStore } from '../status/terminal-status-store';

const opens = ({ state }: TerminalPresence) => state === 'ONLINE';

/** The active terminals of this computer. Another computer's can't be opened from here. */
export function useDoors() {
  const terminals = Object.values(useTerminalStatusStore(({ byDeviceId }) => byDeviceId));
  const doors = terminals.toSorted((a, b) => compareSpanish(a.deviceName, b.deviceName));
  const firstId = (doors.find(opens) ?? doors[0])?.deviceId ?? '';
  return {
    doors,
    hasChoice: doors.length > 1,
    firstId,
    /** The chosen one, unless it was deleted or none was there to choose when the form opened. */
    idOf: (chosenId: string) => (doors.some(({ deviceId }) => deviceId === chosenId) ? chosenId : firstId),
  };
}

interface Opening {
  reason: string;
  deviceId: string;
}

interface OpeningFieldsProps<Values extends Opening> {
  control: Control<Values, unknown, any>;
  reasons: readonly Values['reason'][];
  asksForDoor: boolean;
}

export function OpeningFields<Values extends Opening>({ reasons, asksForDoor, ...form }: OpeningFieldsProps<Values>) {
  // The library's type accepts no form that has other fields too.
  const control = form.control as unknown as Control<Opening>;
  const { doors, idOf } = useDoors();
  return (
    <>
      <FormField control={control} name="reason" label="Motivo">
        {({ onChange, ...field }) => (
          <SelectField {...field} onValueChange={onChange} placeholder="Elige un motivo">
            {reasons.map((reason) => (
              <SelectItem key={reason} value={reason}>
                {reason}
              </SelectItem>
            ))}
          </SelectField>
        )}
      </FormField>
      {asksForDoor && (
        <FormField control={control} name="deviceId" label="Puerta" mark="required">
          {({ onChange, ...field }) => (
            <SelectField {...field} value={idOf(field.value)} onValueChange={onChange} placeholder="Elige una puerta">
              {doors.map((door) => (
                <SelectItem key={door.deviceId} value={door.deviceId}>
                  {opens(door) ? door.deviceName : `${door.deviceName} (${presenceBadge(door).label.toLowerCase()})`}
                </SelectItem>
              ))}
            </SelectField>
          )}
        </FormField>
      )}
    </>
  );
}
