import { enterLinuxRoom } from './linux-room.ts';
import { enterMacRoom } from './mac-room.ts';
import type { Entrance, Room } from './room.ts';

export function enterRoom(room: Room): Entrance {
  return process.platform === 'darwin' ? enterMacRoom(room) : enterLinuxRoom(room);
}
