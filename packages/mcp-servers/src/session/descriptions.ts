// What the model reads about the tools.

const OAUTH_PAUSE = '**IMPORTANT:** After calling this tool, execution will be paused while OAuth completes.';

export const DESCRIPTIONS = {
  SubmitPlan: `Submit a plan for user review.

Call this after you have written your plan to a markdown file using the Write tool.
The plan will be displayed to the user in a special formatted view.

**IMPORTANT:** After calling this tool:
- Execution will be **automatically paused** to present the plan to the user
- No further tool calls or text output will be processed after this tool returns
- The conversation will resume when the user responds`,

  config_validate: `Validate Zentrove configuration files.

**Targets:**
- config: Validates ~/.zentrove/config.json
- sources: Validates source config.json files
- statuses: Validates statuses config
- preferences: Validates preferences.json
- permissions: Validates workspace permissions.json
- tool-icons: Validates tool-icons.json
- all: Validates all configuration files`,

  skill_validate: `Validate a skill's SKILL.md file.

Checks slug format, SKILL.md existence, YAML frontmatter, and required fields.`,

  mermaid_validate: `Validate Mermaid diagram syntax before outputting.

Use this when creating complex diagrams or debugging syntax issues.
Uses the parser of @zentrove/mermaid for accurate validation.`,

  source_oauth_trigger: `Start OAuth authentication for an MCP source.\n\n${OAUTH_PAUSE}`,

  source_google_oauth_trigger: `Trigger Google OAuth authentication for a Google API source (Gmail, Calendar, Drive).\n\n${OAUTH_PAUSE}`,

  source_slack_oauth_trigger: `Trigger Slack OAuth authentication for a Slack API source.\n\n${OAUTH_PAUSE}`,

  source_microsoft_oauth_trigger: `Trigger Microsoft OAuth authentication for a Microsoft API source (Outlook, OneDrive, Teams).\n\n${OAUTH_PAUSE}`,

  source_credential_prompt: `Prompt the user to enter credentials for a source.

**Auth Modes:**
- bearer: Single token field (Bearer Token, API Key)
- basic: Username and Password fields
- header: API Key with custom header name
- query: API Key for query parameter auth

**IMPORTANT:** After calling this tool, execution will be paused for user input.`,

  source_test: `Validate and test a source configuration.

**Performs:**
1. Schema validation - validates config.json structure
2. Completeness check - warns about missing guide.md/icon
3. Connection test - tests if source endpoint is reachable
4. Auth status - checks if source is authenticated

**Returns:** Detailed validation report with errors and warnings.`,

  call_llm: `Invoke a secondary Claude model for focused subtasks. Use for:
- Cost optimization: haiku for simple tasks (summarization, classification)
- Structured output: guaranteed JSON schema compliance
- Extended thinking: deep reasoning for specific subtasks
- Parallel processing: call multiple times in one message - all run simultaneously
- Context isolation: process content without polluting main context

Pass file paths via 'attachments' - the tool loads content automatically.
For large files (>2000 lines), use {path, startLine, endLine} to select a portion.`,
};
