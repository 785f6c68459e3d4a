package android.app;

import java.util.List;
import org.jetbrains.annotations.Nullable;

public class ActivityManager {
  public List<ApplicationExitInfo> getHistoricalProcessExitReasons(
    @Nullable String packageName, int pid, int maxNum
  ) { return null; }
}
