-- Opens the app. The system hands links over as events, which only such an applet can take.
on run
	openZentrove("")
end run

on open location link
	openZentrove(quoted form of link)
end open location

on openZentrove(link)
	set here to POSIX path of (path to me) & "Contents/Resources/"
	set program to quoted form of (here & "bin/node") & " " & quoted form of (here & "start.mjs")
	-- The app takes what the user has set up in his shell only where no shell has started it.
	do shell script "env -u SHLVL " & program & " " & link & " > /dev/null 2>&1 &"
end openZentrove
