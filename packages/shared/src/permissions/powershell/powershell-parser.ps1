# Prints the syntax of a command as JSON. Nothing of the command runs.
param([string] $Command = '')

$ErrorActionPreference = 'Stop'

$textMembers = @{
    CommandAst                    = @('InvocationOperator')
    StringConstantExpressionAst   = @('Value')
    ExpandableStringExpressionAst = @('Value')
    VariableExpressionAst         = @('VariablePath')
    CommandParameterAst           = @('ParameterName')
}
$nodeMembers = @{
    ScriptBlockAst            = @('BeginBlock', 'ProcessBlock', 'EndBlock')
    CommandExpressionAst      = @('Expression')
    FileRedirectionAst        = @('Location')
    CommandParameterAst       = @('Argument')
    InvokeMemberExpressionAst = @('Member')
}
$listMembers = @{
    NamedBlockAst                 = @('Statements')
    PipelineAst                   = @('PipelineElements')
    CommandAst                    = @('Redirections', 'CommandElements')
    ExpandableStringExpressionAst = @('NestedExpressions')
}

function ConvertTo-Node($ast) {
    $type = $ast.GetType().Name
    $node = [ordered]@{ Type = $type; Text = $ast.Extent.Text }
    # Windows PowerShell 5 has no such member, which makes it false.
    if ($type -eq 'PipelineAst') { $node['Background'] = [bool] $ast.Background }
    foreach ($member in $textMembers[$type]) { $node[$member] = [string] $ast.$member }

    $named = New-Object 'System.Collections.Generic.List[object]'
    foreach ($member in $nodeMembers[$type]) {
        $inner = $ast.$member
        if ($null -eq $inner) { $node[$member] = $null; continue }
        $named.Add($inner)
        $node[$member] = ConvertTo-Node $inner
    }
    foreach ($member in $listMembers[$type]) {
        $node[$member] = @(foreach ($inner in $ast.$member) { $named.Add($inner); ConvertTo-Node $inner })
    }
    # All else that the node holds, so that nothing stays unseen.
    $children = $ast.FindAll({ param($other) [object]::ReferenceEquals($other.Parent, $ast) }, $true)
    $node['Children'] = @(foreach ($inner in $children) { if (-not $named.Contains($inner)) { ConvertTo-Node $inner } })
    return $node
}

try {
    $tokens = $null
    $problems = $null
    $tree = [System.Management.Automation.Language.Parser]::ParseInput($Command, [ref] $tokens, [ref] $problems)
    $result = [ordered]@{
        success     = $true
        ast         = ConvertTo-Node $tree
        parseErrors = @(foreach ($problem in $problems) { @{ Message = $problem.Message } })
    }
}
catch {
    $result = [ordered]@{ success = $false; error = $_.Exception.Message }
}

# As bytes: a console of Windows has an encoding of its own.
$bytes = [System.Text.Encoding]::UTF8.GetBytes((ConvertTo-Json $result -Depth 100 -Compress))
$output = [Console]::OpenStandardOutput()
$output.Write($bytes, 0, $bytes.Length)
$output.Flush()
