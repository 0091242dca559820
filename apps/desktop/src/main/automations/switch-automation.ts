import { type AutomationPlace, setAutomationEnabled } from '@zentrove/shared/automations/automation-editing';
import { allowSwitchedOn } from '../sessions/own-automations.ts';

/** Switches an automation on or off. One that the user switches on may do what it says. */
export function switchAutomation(workspaceRoot: string, place: AutomationPlace, enabled: boolean): void {
  const automation = setAutomationEnabled(workspaceRoot, place, enabled);
  if (enabled) allowSwitchedOn(workspaceRoot, place.event, automation);
}
