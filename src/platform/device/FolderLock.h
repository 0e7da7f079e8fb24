// What is being written below an app's folder while an update replaces it would stay behind in the old one,
// and what is removed there would come back. So whoever does that holds one of these for as long as it takes,
// and the update waits until nobody does.
#pragma once

class FolderLock {
  public:
    enum Purpose { ToWrite, ToReplace };

    /// Who holds one gets another at once.
    explicit FolderLock(Purpose purpose);
    ~FolderLock();
    FolderLock(const FolderLock&) = delete;

  private:
    const Purpose purpose_;
};
