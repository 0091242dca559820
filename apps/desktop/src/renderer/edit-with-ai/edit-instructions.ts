import type { EditContextKey } from './edit-contexts.ts';

// What the agent is told about each file that it is to change. It has the path of the file beside this.

const LABEL_FORMAT =
  'Labels are a tree. Each label has an id (lower-case letters, digits and hyphens, unique in the whole tree), a name, and optionally a color (a colour name such as "destructive", or a pair such as { "light": "#EF4444", "dark": "#F87171" }) and children. Labels have no icons and show as coloured circles.';
const LABEL_GUIDE = 'Read ~/.zentrove/docs/labels.md for the whole format.';

const AUTOMATION_FORMAT =
  'The file holds "version": 2 and "automations", which maps the name of an event to a list of automations. Each has optionally an id, name, matcher, cron, timezone, permissionMode, labels and enabled, and always a list of actions such as { "type": "prompt", "prompt": "..." }. Events are SchedulerTick, LabelAdd, LabelRemove, SessionStatusChange, FlagChange, PermissionModeChange and LabelConfigChange; nothing runs on others. Read ~/.zentrove/docs/automations.md first. Set permissionMode to "safe" or "ask" where that is enough: the user is asked before the first run of an automation that may do everything.';
const CHECK_AUTOMATIONS = 'Afterwards call config_validate with target "automations".';

const PERMISSION_KEYS =
  'It can hold allowedBashPatterns, allowedMcpPatterns, allowedApiEndpoints and allowedWritePaths, each of which allows something. In the file of a workspace, blockedTools names tools of connected apps that no mode may use. Read ~/.zentrove/docs/permissions.md for the whole format.';
const CHECK_SOURCE_RULES =
  'Afterwards call config_validate with target "permissions" and the slug of the source.';
const SOURCE_RULES_SCOPE =
  'Its rules count for this source alone, so patterns need no prefix that names the source.';

const CREATE_SOURCE =
  "Create the folder of the source and its config.json in the workspace's sources folder, as ~/.zentrove/docs/sources.md says. Then call source_test with the new slug.";
const SOURCE_KINDS =
  'Sources are MCP servers (HTTP/SSE or stdio), REST APIs or local folders. Ask which service it is, whether to use MCP or its API, and how to sign in, where that is not clear.';

export const EDIT_INSTRUCTIONS: Record<EditContextKey, string> = {
  'workspace-permissions': `The user has pressed the edit button of the workspace's permissions in the settings, and most likely wants the change made at once. permissions.json holds the rules of Explore mode. ${PERMISSION_KEYS} Afterwards call config_validate with target "permissions". Confirm clearly when done.`,
  'default-permissions': `The user edits the default permissions in ~/.zentrove/permissions/default.json, which hold for all workspaces. ${PERMISSION_KEYS} Each pattern is a text or an object with pattern and comment. Be careful: these rules hold for the whole app. Afterwards call config_validate with target "permissions". Confirm clearly when done.`,
  'skill-instructions':
    'The user edits the instructions in SKILL.md. Keep the YAML front matter between the "---" lines at the top, and edit the markdown after it. Afterwards call skill_validate with the slug of the skill. Confirm clearly when done.',
  'skill-metadata':
    'The user edits the YAML front matter of SKILL.md: name and description (required), globs and alwaysAllow (optional lists). Leave the text below it as it is unless the user asks for more. Afterwards call skill_validate with the slug of the skill. Confirm clearly when done.',
  'source-guide':
    'The user edits the guide.md of a source, which tells the agent how to use it: rate limits, API patterns, best practices. Keep it clear and actionable. Confirm clearly when done.',
  'source-config':
    'The user edits the config.json of a source. Be careful with the JSON syntax. Its fields include type, slug, name, tagline, icon (an emoji or the https:// address of a picture) and the settings of the connection (mcp, api or local). Do not change the slug unless the user asks for it. Afterwards call source_test with the slug of the source. Confirm clearly when done.',
  'source-permissions': `The user edits the permissions.json of a source. ${SOURCE_RULES_SCOPE} MCP sources use allowedMcpPatterns (such as "list" or "get"), API sources allowedApiEndpoints. ${CHECK_SOURCE_RULES} Confirm clearly when done.`,
  'source-tool-permissions': `The user looks at the tools of an MCP source and wants to change what agents may do with them. In permissions.json, allowedMcpPatterns names those that Explore mode allows (patterns for tools that only read, such as ^list_ and ^get_), and blockedTools those that no mode may use (exact names, or patterns). To have a tool asked about, take away or narrow the pattern that allows it, and tell the user when ~/.zentrove/permissions/default.json allows it all the same. ${SOURCE_RULES_SCOPE} ${CHECK_SOURCE_RULES} Confirm clearly when done.`,
  'preferences-notes':
    'The user edits the notes field of ~/.zentrove/preferences.json, a JSON file. It is free text that tells the agent about the user. Change this field alone unless the user asks for more. Afterwards call config_validate with target "preferences". Confirm clearly when done.',
  'add-source': `The user wants to connect another app, which is a source. ${SOURCE_KINDS} ${CREATE_SOURCE}`,
  'add-source-api': `The user looks at the API sources and wants another one, so take type "api" unless he says otherwise. APIs are REST endpoints with bearer, header, basic or query authentication. Ask for the address of the endpoint and the kind of authentication where they are not clear. ${CREATE_SOURCE}`,
  'add-source-mcp': `The user looks at the MCP servers and wants another one, so take type "mcp" unless he says otherwise. MCP servers use HTTP/SSE (remote) or stdio (a process on this computer). Ask which service it is, and whether it has an address or a local command, where that is not clear. ${CREATE_SOURCE}`,
  'add-source-local': `The user wants to connect a local folder. If you have the tool mcp__zentroves-docs__SearchZentrove, first look for a guide with it, by the query "filesystem". Local folders are bookmarks of type "local" with the field local.path. The ordinary tools Read, Write, Glob and Grep work in them, without an MCP server. Ask for the path of the folder where it is not clear. ${CREATE_SOURCE}`,
  'add-skill':
    "The user wants a new skill: a SKILL.md with YAML front matter (name, description) and instructions in markdown. Ask what it should do and when it should be used, where that is not clear. Create the folder of the skill and its SKILL.md in the workspace's skills folder, as ~/.zentrove/docs/skills.md says. Then call skill_validate with the new slug.",
  'add-automation': `The user wants a new automation in automations.json, in the folder of the workspace. ${AUTOMATION_FORMAT} Ask what should trigger it and what it should do, where that is not clear. ${CHECK_AUTOMATIONS} Confirm clearly when done.`,
  'edit-statuses':
    'The user edits the statuses of conversations in statuses/config.json. Each has an id, label, icon, category ("open" or "closed"), order, isFixed and isDefault. The fixed statuses todo, done and cancelled cannot be deleted, but get another place or label. An icon is a file in statuses/icons/ or an emoji. A closed status says that nothing is left to do; the conversation stays in its list until the user archives it. Read ~/.zentrove/docs/statuses.md for the whole format. Afterwards call config_validate with target "statuses". Confirm clearly when done.',
  'edit-labels': `The user edits the labels in labels/config.json. ${LABEL_FORMAT} They are shown in the order of the file. ${LABEL_GUIDE} Confirm clearly when done.`,
  'edit-auto-rules': `The user edits the rules that set labels by themselves: the autoRules of single labels in labels/config.json. A rule has a pattern (a regular expression with groups), flags ("gi" by default; "g" always counts), a valueTemplate (with $1, $2 for the groups) and a description. Several rules of one label are several triggers. Avoid patterns that can take very long, such as nested repetitions. ${LABEL_GUIDE} Confirm clearly when done.`,
  'add-label': `The user wants a new label, from the # menu of the message field. The labels lie in labels/config.json. ${LABEL_FORMAT} ${LABEL_GUIDE} Confirm clearly when done.`,
  'edit-views':
    'The user edits the views in views.json, in the folder of the workspace. The file holds a list "views". Each view has an id, a name, optionally a description and a color, and an expression that a conversation of the view fulfils, such as hasUnread == true and labelCount > 0. Fields: name, preview, sessionStatus (formerly todoState), permissionMode, model, lastMessageRole, lastUsedAt, createdAt, messageCount, labelCount, isFlagged, hasUnread, isProcessing, hasPendingPlan, labels, and tokenUsage.inputTokens, .outputTokens, .totalTokens, .costUsd and .contextTokens. Functions: daysSince(timestamp), contains(list, value). There are no regular expressions. Confirm clearly when done.',
  'edit-tool-icons':
    'The user edits tool-icons.json, which says which icon a command-line tool has. It holds "version": 1 and a list "tools" of id, displayName, icon (the name of a file in the same folder) and commands (a list of command names). Icons are .png, .ico, .svg or .jpg files and show at 20 by 20 pixels. Read ~/.zentrove/docs/tool-icons.md for the whole format. Afterwards call config_validate with target "tool-icons". Confirm clearly when done.',
  'automation-config': `The user edits the automations of the workspace in automations.json. ${AUTOMATION_FORMAT} ${CHECK_AUTOMATIONS} Confirm clearly when done.`,
};
