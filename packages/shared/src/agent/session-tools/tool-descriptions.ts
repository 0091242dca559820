import { DOC_REFS } from '@zentrove/core/docs/doc-references';
import type { ToolName } from './tool-inputs.ts';

// What the model reads about the tools of its session.

const OAUTH_PAUSE = '**IMPORTANT:** After calling this tool, execution will be paused while OAuth completes.';
const COPY_BLOCK =
  'Returns a ready-to-use `image-preview` block. **Copy the block from the tool result exactly as-is** into your response.';

export const TOOL_DESCRIPTIONS: Record<ToolName, string> = {
  SubmitPlan: `Submit a plan for user review.

Call this after you have written your plan to a markdown file using the Write tool. The plan will be displayed to the user in a special formatted view.

**IMPORTANT:** After calling this tool:
- Execution will be **automatically paused** to present the plan to the user
- No further tool calls or text output will be processed after this tool returns
- The conversation will resume when the user responds (accept, modify, or reject the plan)
- Do NOT include any text or tool calls after SubmitPlan - they will not be executed`,

  config_validate: `Validate Zentrove configuration files.

Use this after editing configuration files. Returns structured results with errors, warnings, and suggestions.

**Targets:**
- \`config\`: Validates ~/.zentrove/config.json (workspaces, model, settings)
- \`sources\`: Validates the config.json of every source of the workspace, or of one with \`sourceSlug\`
- \`statuses\`: Validates statuses/config.json of the workspace
- \`preferences\`: Validates ~/.zentrove/preferences.json
- \`permissions\`: Validates the permissions.json files
- \`automations\`: Validates automations.json of the workspace
- \`tool-icons\`: Validates ~/.zentrove/tool-icons/tool-icons.json
- \`all\`: Validates all configuration files

**Reference:** ${DOC_REFS.sources}`,

  skill_validate: `Validate a skill's SKILL.md file.

Checks:
- Slug format (lowercase letters, digits, hyphens)
- SKILL.md exists and is readable
- YAML frontmatter is valid and has the required fields (name, description)
- Content is not empty after the frontmatter
- Icon format, if there is one (svg, png, jpg)

**Reference:** ${DOC_REFS.skills}`,

  mermaid_validate: `Validate Mermaid diagram syntax before outputting.

Use this when:
- Creating complex diagrams with many nodes or relationships
- Unsure about the syntax of a diagram type
- Debugging a diagram that failed to render

Returns specific error messages if the syntax is invalid.

**Reference:** ${DOC_REFS.mermaid}`,

  source_test: `Validate and test a source configuration.

**This tool performs:**
1. **Schema validation**: Validates the structure of config.json
2. **Icon check**: Checks the icon, and downloads it if its URL is known
3. **Completeness check**: Warns about a missing guide.md, icon or tagline
4. **Connection test**: Tests if the source is reachable
5. **Auth status**: Checks if the source is authenticated

**Reference:** ${DOC_REFS.sources}`,

  source_oauth_trigger: `Start OAuth authentication for an MCP source.

Shows a button that opens the browser, where the user signs in (OAuth 2.0 + PKCE).

**Prerequisites:**
- The source must exist in the current workspace
- The source must have type 'mcp' with authType 'oauth'
- The source must have a valid MCP URL

${OAUTH_PAUSE}`,

  source_google_oauth_trigger: describeOAuth(
    'Trigger Google OAuth authentication for a Google API source.',
    'Google',
    '**Supported services:** Gmail, Calendar, Drive',
  ),
  source_slack_oauth_trigger: describeOAuth(
    'Trigger Slack OAuth authentication for a Slack API source.',
    'Slack',
  ),
  source_microsoft_oauth_trigger: describeOAuth(
    'Trigger Microsoft OAuth authentication for a Microsoft API source.',
    'Microsoft',
    '**Supported services:** Outlook, Calendar, OneDrive, Teams, SharePoint',
  ),
  source_shopify_oauth_trigger: describeOAuth(
    'Trigger Shopify OAuth authentication for a Shopify API source.',
    'Shopify',
    'Requires the shop domain. Ask the user for their shop name if not already known.',
  ),
  source_qbo_oauth_trigger: describeOAuth(
    'Trigger QBO OAuth authentication for a QuickBooks Online API source.',
    'Intuit',
  ),
  source_xero_oauth_trigger: describeOAuth(
    'Trigger Xero OAuth authentication for a Xero Accounting API source.',
    'Xero',
  ),

  source_credential_prompt: `Prompt the user to enter credentials for a source.

Use this when a source requires authentication that is not OAuth. The user will see a secure input form whose fields depend on the auth mode.

**Auth Modes:**
- \`bearer\`: Single token field (Bearer Token, API Key)
- \`basic\`: Username and Password fields
- \`header\`: API Key with the header name shown
- \`query\`: API Key for query parameter auth

**IMPORTANT:** This tool blocks while the user submits credentials, then returns a normal tool result so the same turn continues.`,

  draft_message: `Create an editable draft message card for user confirmation before sending.

Use this whenever the user asks you to write, compose, or send a message. The user can edit recipients, subject and message, and then approves the draft.

Provide:
- \`medium\`: email, slack, imessage, whatsapp, or message
- \`recipients\` (or \`to\` as the fallback)
- \`recipientDetails\`: preferred when names are known
- \`subject\`: optional
- \`message\`: required, plain text (no markdown formatting)

**IMPORTANT:** Your turn ends with this call, so that the user can decide. Finish all other work first, and write what the user has to read in the text right before the call. For several drafts, make all calls at once.

After the user approves, perform the send yourself and return one JSON result code block with \`action\` ("send_draft_message_result"), \`requestId\` (the draft's request id), \`status\` ("sent" or "failed") and an optional \`error\`, then one short plain-text confirmation sentence.

Do not output raw draft JSON in chat when using this tool.`,

  transform_data: `Transform data files using a script and write structured output for datatable/spreadsheet blocks, or extract HTML content for html-preview blocks.

Use this for large datasets (20+ rows), or to extract or decode HTML. Then give the absolute path that it returns as "src" to a datatable, spreadsheet, html-preview, or pdf-preview block.

**Script conventions:**
- Input file paths come as command-line arguments, and the last argument is the output file path
- The output file is the only file that the script can write
- For datatable/spreadsheet: write JSON with \`title\`, \`columns\`, and \`rows\`
- For html-preview: write any HTML file

**Security:** Runs in an isolated subprocess with no access to API keys or credentials. 30-second timeout.`,

  generate_image: `Generate images from text descriptions using fal.ai.

${COPY_BLOCK}

The model is controlled by the user's session preference. Do NOT pass \`model\` unless the user explicitly names a specific model in their message.`,

  edit_image: `Edit an existing image using a text prompt via fal.ai.

Use this when the user provides or references an image and asks to change it. Pass the absolute path of the source image.

${COPY_BLOCK}`,

  render_template: `Render a source's HTML template with data.

**Workflow:**
1. Fetch the data from the source
2. Call \`render_template\` with the source slug, the template ID and the data
3. Output an \`html-preview\` block whose "src" is the returned file path

The available templates are documented in the "Templates" section of each source's guide.md. Templates use Mustache syntax. The tool writes the HTML into the session data folder.`,

  call_llm: `Invoke a secondary LLM for focused subtasks. Use for:
- Cost optimization: use a smaller model for simple tasks (summarization, classification)
- Structured output: JSON schema compliance (guaranteed with API key, prompt-based with OAuth)
- Extended thinking: deep reasoning for specific subtasks (API key only)
- Parallel processing: call multiple times in one message - all run simultaneously
- Context isolation: process content without polluting main context

Pass file paths via 'attachments' - the tool loads content automatically.
For large files (>2000 lines), use {path, startLine, endLine} to select a portion.

Only the model service of this conversation is asked. Features depend on its authentication:
- API key, or none needed: Full features including structured output (tool_choice), extended thinking, and images
- OAuth: Basic features — structured output via prompt instructions, no thinking, text files only`,
};

function describeOAuth(purpose: string, provider: string, more?: string): string {
  const flow = `Shows a button that opens the browser, where the user signs in with their ${provider} account.`;
  return [purpose, flow, more, OAUTH_PAUSE].filter(Boolean).join('\n\n');
}
