import { createSetting } from './create-setting.ts';

export const useDesktopNotifications = createSetting({
  name: 'Desktop notifications',
  initial: true,
  ask: () => window.windowBridge.getNotificationsEnabled(),
  save: (isOn) => window.windowBridge.setNotificationsEnabled(isOn),
});

export const useKeepAwake = createSetting({
  name: 'Keep screen awake',
  initial: false,
  ask: () => window.windowBridge.getKeepAwakeWhileRunning(),
  save: (isOn) => window.windowBridge.setKeepAwakeWhileRunning(isOn),
});

export const useRichDescriptions = createSetting({
  name: 'Rich tool descriptions',
  initial: true,
  ask: () => window.windowBridge.getRichToolDescriptions(),
  save: (isOn) => window.windowBridge.setRichToolDescriptions(isOn),
});
