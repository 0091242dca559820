import { actionCardsComponents } from './action-cards/action-cards.ts';
import { actionCardFrame } from './action-cards/frame.tsx';
import { appShellComponents } from './app-shell.tsx';
import { automationsComponents } from './automations.tsx';
import { caretMenuComponents } from './caret-menus.tsx';
import { chartsAndDiagramsComponents } from './charts-and-diagrams.tsx';
import { chatComponents } from './chat.tsx';
import { composerAttachmentsComponents } from './composer-attachments.tsx';
import { composerPickersComponents } from './composer-pickers.tsx';
import { composerStripComponents } from './composer-strip.tsx';
import { dataTablesComponents } from './data-tables.tsx';
import { dictationComponents } from './dictation.tsx';
import { documentsComponents } from './documents.tsx';
import { draftAndQueueComponents } from './drafts-and-queue.tsx';
import { editPopoverComponents } from './edit-popover.tsx';
import { fullscreenOverlayComponents } from './fullscreen-overlays.tsx';
import { iconComponents } from './icons.tsx';
import { inputComponents } from './input.tsx';
import { kitControlsComponents } from './kit-controls.tsx';
import { kitEntitiesComponents } from './kit-entities.tsx';
import { kitFormsComponents } from './kit-forms.tsx';
import { kitIconsComponents } from './kit-icons.tsx';
import { kitInfoComponents } from './kit-info.tsx';
import { kitOverlaysComponents } from './kit-overlays.tsx';
import { kitPanelsComponents } from './kit-panels.tsx';
import { kitSettingsComponents } from './kit-settings.tsx';
import { kitTablesComponents } from './kit-tables.tsx';
import { labelComponents } from './labels.tsx';
import { markdownComponents } from './markdown.tsx';
import { messagesComponents } from './messages.tsx';
import { nestedTurnCardComponents } from './nested-turn-cards.tsx';
import { oauthComponents } from './oauth.tsx';
import { onboardingComponents } from './onboarding.tsx';
import { paneComponents } from './panes.tsx';
import { previewsComponents } from './previews.tsx';
import { richTextInputComponents } from './rich-text-input.tsx';
import { sessionListComponents } from './session-list.tsx';
import { settingsComponents } from './settings.tsx';
import { signInComponents } from './sign-ins.tsx';
import { skillsComponents } from './skills.tsx';
import { slashCommandComponents } from './slash-commands.tsx';
import { sourcesComponents } from './sources.tsx';
import { statusComponents } from './statuses.tsx';
import { toastsComponents } from './toasts.tsx';
import { turnCardModesComponents } from './turn-card-modes.tsx';
import { turnCardComponents } from './turn-cards.tsx';
import type { Category, CategoryGroup, ComponentEntry } from './types.ts';
import { viewersComponents } from './viewers.tsx';
import { windowComponents } from './window.tsx';

export const componentRegistry: ComponentEntry[] = [
  ...onboardingComponents,
  ...chatComponents,
  ...signInComponents,
  ...messagesComponents,
  ...inputComponents,
  ...dictationComponents,
  ...draftAndQueueComponents,
  ...richTextInputComponents,
  ...toastsComponents,
  ...slashCommandComponents,
  ...caretMenuComponents,
  ...composerAttachmentsComponents,
  ...composerPickersComponents,
  ...composerStripComponents,
  ...labelComponents,
  ...statusComponents,
  ...paneComponents,
  ...appShellComponents,
  ...sessionListComponents,
  ...windowComponents,
  ...skillsComponents,
  ...sourcesComponents,
  ...automationsComponents,
  ...settingsComponents,
  ...editPopoverComponents,
  ...iconComponents,
  ...oauthComponents,
  ...markdownComponents,
  ...dataTablesComponents,
  ...chartsAndDiagramsComponents,
  ...previewsComponents,
  ...nestedTurnCardComponents,
  ...turnCardComponents,
  ...turnCardModesComponents,
  ...fullscreenOverlayComponents,
  ...actionCardsComponents,
  actionCardFrame,
  ...viewersComponents,
  ...documentsComponents,
  ...kitControlsComponents,
  ...kitFormsComponents,
  ...kitPanelsComponents,
  ...kitSettingsComponents,
  ...kitInfoComponents,
  ...kitTablesComponents,
  ...kitEntitiesComponents,
  ...kitIconsComponents,
  ...kitOverlaysComponents,
];

const CATEGORY_ORDER: Category[] = [
  'Onboarding',
  'Agent Setup',
  'Chat',
  'App Shell',
  'Session List',
  'Edit Popover',
  'Turn Cards',
  'TurnCard Modes',
  'Fullscreen',
  'Action Cards',
  'Chat Messages',
  'Chat Inputs',
  'Toast Messages',
  'Markdown',
  'Icons',
  'OAuth',
  'Sources',
  'Settings',
  'Feedback',
  'UI Kit',
];

/** Groups the entries as the navigation lists them, without empty groups. */
export function getCategories(entries = componentRegistry): CategoryGroup[] {
  return CATEGORY_ORDER.map((name) => ({
    name,
    components: entries.filter(({ category }) => category === name),
  })).filter(({ components }) => components.length > 0);
}

export function getComponentById(id: string): ComponentEntry | undefined {
  return componentRegistry.find((entry) => entry.id === id);
}
