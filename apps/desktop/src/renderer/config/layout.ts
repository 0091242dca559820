export { CHAT_LAYOUT } from '@zentrove/ui';
