/** Which door an operator opens by hand: a choice only where this computer has several. */
import { compareSpanish } from '@/common/text/collation';
import { SelectField, type SelectFieldProps, SelectItem } from '@/common/ui/fields/select-field';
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

interface DoorSelectProps extends Omit<SelectFieldProps, 'onValueChange' | 'children'> {
  doors: readonly TerminalPresence[];
  onChange: (deviceId: string) => void;
}

export const DoorSelect = ({ doors, onChange, ...field }: DoorSelectProps) => (
  <SelectField {...field} onValueChange={onChange} placeholder="Elige una puerta">
    {doors.map((door) => (
      <SelectItem key={door.deviceId} value={door.deviceId}>
        {opens(door) ? door.deviceName : `${door.deviceName} (${presenceBadge(door).label.toLowerCase()})`}
      </SelectItem>
    ))}
  </SelectField>
);
